import { computed, onBeforeUnmount, onMounted, provide, ref, watch } from 'vue'
import type { ShallowRef } from 'vue'
import { isDiffableChangeFile } from '../../../shared/artifactPaths'
import { reportBusiness } from '../../app/reporting/bizTracker'
import type { ComposerInputHandle } from '../../composer'
import { openExternalUrl } from '../../markdown/openExternalUrl'
import { connectComposer, taskSpacePanel } from '../../taskSpace'
import type { PanelChange, TabName } from '../../taskSpace'
import { artifactSummary, changedArtifacts } from '../../turnView'
import type { Conversation } from '../useConversation'
import { buildArtifactState } from './artifactState'
import { useWorkspacePaths } from './useWorkspacePaths'

/** The page's class while the panel stands in it. */
const PAGE_MODIFIER = 'page--chat--with-space'

type Element = Readonly<ShallowRef<HTMLElement | null>>

/** Opens the task's files beside its conversation, and keeps the panel in step with the turns. */
export function useTaskSpace(
  { taskId, workspace, state, taskType }: Conversation,
  page: Element,
  composer: Readonly<ShallowRef<ComposerInputHandle | null>>,
) {
  const isOpen = ref(false)
  const { workspacePaths, scheduleWorkspacePathScan } = useWorkspacePaths(taskId, workspace)
  /** Nobody can say which files exist while the past is coming in or the sandbox is out of reach. */
  const isSuspended = computed(() => ['replaying', 'offline', 'lost'].includes(state.value))
  const artifactState = computed(() =>
    buildArtifactState(workspace.turns, isSuspended.value ? null : workspacePaths.value),
  )

  function open(): void {
    if (page.value && !isOpen.value) taskSpacePanel.open(page.value, taskId, PAGE_MODIFIER)
  }

  function openTaskSpaceTab(tab: TabName): void {
    open()
    taskSpacePanel.selectTab(page.value!, tab)
    scheduleWorkspacePathScan()
  }

  function toggleTaskSpace(): void {
    if (isOpen.value) return taskSpacePanel.close(page.value!)
    openTaskSpaceTab('artifact')
    reportBusiness({ name: 'task_space_open', session_id: taskId })
  }

  function openFileInPanel(path: string): void {
    if (/^https?:\/\//i.test(path)) return openExternalUrl(path)
    open()
    taskSpacePanel.openFilePreview(page.value!, path)
  }

  const feed = () => {
    if (page.value) taskSpacePanel.setArtifactState(page.value, artifactState.value)
  }

  function follow(event: Event): void {
    const change = (event as CustomEvent<PanelChange>).detail
    if (change.pageEl !== page.value) return
    isOpen.value = change.open
    if (change.open) feed()
  }

  /** Shows what a turn has made, unless the user has the files open already. */
  async function autoOpenPanelAfterTurn(): Promise<void> {
    await workspace.waitForArtifactsReady()
    const [first] = changedArtifacts(workspace.turns.at(-1)?.artifacts ?? [])
    if (first && !isOpen.value && page.value?.isConnected) openFileInPanel(first.path)
  }

  provide(
    artifactSummary,
    computed(() => {
      const { changes } = artifactState.value
      const kept = changes.filter(({ missing, lastOp }) => !missing && lastOp !== 'delete')
      const texts = kept.filter(({ path }) => isDiffableChangeFile(path))
      return { artifactCount: kept.length, changeCount: texts.length }
    }),
  )
  watch(workspace.isPrompting, (isPrompting) => void (isPrompting || autoOpenPanelAfterTurn()))
  watch(artifactState, feed)
  watch(
    () => artifactState.value.changes.map(({ path }) => path).join('\n'),
    scheduleWorkspacePathScan,
    { immediate: true },
  )
  watch(taskType, (type) => taskSpacePanel.setTaskType(taskId, type), { immediate: true })
  onMounted(() => {
    taskSpacePanel.state$.addEventListener('change', follow)
    connectComposer(page.value!, (file) => composer.value!.attachFile(file))
    if (taskSpacePanel.isOpen(taskId)) open()
  })
  onBeforeUnmount(() => {
    taskSpacePanel.destroy(page.value!)
    taskSpacePanel.state$.removeEventListener('change', follow)
  })

  return { isOpen, toggleTaskSpace, openTaskSpaceTab, openFileInPanel }
}
