import { useEventListener } from '@vueuse/core'
import { computed, provide } from 'vue'
import { isDiffableChangeFile } from '../../../shared/artifactPaths'
import { workspaceOf } from '../../conversation/artifacts/taskWorkspace'
import { artifactSummary } from '../../turnView'
import type { Conversation } from '../useConversation'
import { buildArtifactState } from './artifactState'

/** The files of a conversation, for the panel and for the counts below its turns. */
export function useArtifactState({ taskId, workspace }: Conversation) {
  const artifactState = computed(() => buildArtifactState(workspace.shownTurns.value))
  const summary = computed(() => {
    const { changes } = artifactState.value
    const texts = changes.filter(({ path }) => isDiffableChangeFile(path))
    return { artifactCount: changes.length, changeCount: texts.length }
  })
  provide(artifactSummary, summary)
  // Whoever comes back to the window may have changed files elsewhere.
  useEventListener(window, 'focus', workspaceOf(taskId).listSoon)
  return artifactState
}
