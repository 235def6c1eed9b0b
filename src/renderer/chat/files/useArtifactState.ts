import { computed, provide, watch } from 'vue'
import { isDiffableChangeFile } from '../../../shared/artifactPaths'
import { artifactSummary } from '../../turnView'
import type { Conversation } from '../useConversation'
import { buildArtifactState } from './artifactState'
import { useWorkspacePaths } from './useWorkspacePaths'

/** The files of a conversation, put right by what its workspace really has. */
export function useArtifactState({ taskId, workspace, state }: Conversation) {
  const { workspacePaths, scheduleWorkspacePathScan } = useWorkspacePaths(taskId, workspace)
  /** Nobody can say which files exist while the past is coming in or the sandbox is out of reach. */
  const isSuspended = computed(() => ['replaying', 'offline', 'lost'].includes(state.value))
  const artifactState = computed(() =>
    buildArtifactState(workspace.shownTurns.value, isSuspended.value ? null : workspacePaths.value),
  )
  const summary = computed(() => {
    const { changes } = artifactState.value
    const kept = changes.filter(({ missing, lastOp }) => !missing && lastOp !== 'delete')
    const texts = kept.filter(({ path }) => isDiffableChangeFile(path))
    return { artifactCount: kept.length, changeCount: texts.length }
  })

  provide(artifactSummary, summary)
  watch(
    () => artifactState.value.changes.map(({ path }) => path).join('\n'),
    scheduleWorkspacePathScan,
    { immediate: true },
  )
  return { artifactState, scheduleWorkspacePathScan }
}
