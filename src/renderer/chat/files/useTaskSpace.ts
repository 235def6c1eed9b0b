import { onBeforeUnmount, onMounted, ref, watch } from 'vue'
import type { ShallowRef } from 'vue'
import { reportBusiness } from '../../reporting/bizTracker'
import type { ComposerInputHandle } from '../../composer'
import { openExternalUrl } from '../../markdown/openExternalUrl'
import { connectComposer, dimsPage, focusShown, taskSpacePanel } from '../../taskSpace'
import type { PanelChange, TabName } from '../../taskSpace'
import { madeFiles } from '../../conversation/artifacts/madeFiles'
import { isCanvasPlanFile } from '../organize/plan/turnPlans'
import type { Conversation } from '../useConversation'
import { useArtifactState } from './useArtifactState'

/** The page's class while the panel stands in it. */
const PAGE_MODIFIER = 'page--chat--with-space'

/** Opens the task's files beside its conversation, and keeps the panel in step with the turns. */
export function useTaskSpace(
  conversation: Conversation,
  page: Readonly<ShallowRef<HTMLElement | null>>,
  composer: Readonly<ShallowRef<ComposerInputHandle | null>>,
) {
  const { taskId, workspace, taskType, state } = conversation
  const artifactState = useArtifactState(conversation)
  const isOpen = ref(false)

  /** At once; files that are still being looked for follow. */
  function open(): HTMLElement {
    const pageEl = page.value!
    if (!isOpen.value) taskSpacePanel.open(pageEl, taskId, PAGE_MODIFIER)
    return pageEl
  }

  function openTaskSpaceTab(tab: TabName): void {
    taskSpacePanel.selectTab(open(), tab)
  }

  function toggleTaskSpace(): void {
    if (isOpen.value) return taskSpacePanel.close(page.value!)
    openTaskSpaceTab('artifact')
    // The button gives way to the panel's own.
    focusShown(page.value!)
    reportBusiness({ name: 'task_space_open', session_id: taskId })
  }

  function openFileInPanel(path: string): void {
    if (/^https?:\/\//i.test(path)) openExternalUrl(path)
    else taskSpacePanel.openFilePreview(open(), path)
  }

  /** For links that page scripts put into an answer. */
  function openArtifact(event: Event): void {
    const { path, kind } = (event as CustomEvent<{ path?: string; kind?: string }>).detail
    taskSpacePanel.selectTab(open(), kind === 'change' ? 'changes' : 'artifact')
    if (path) openFileInPanel(path)
  }

  /** Shows what a turn has made, unless the user has the files open already. */
  async function autoOpenPanelAfterTurn(): Promise<void> {
    await workspace.waitForArtifactsReady()
    const made = madeFiles(workspace.turns.at(-1)?.artifacts ?? [])
    // A plan is for the canvas.
    const first = made.find(({ path }) => !isCanvasPlanFile(path))
    if (first && !isOpen.value && page.value?.isConnected) openFileInPanel(first.path)
  }

  const feed = () => taskSpacePanel.setArtifactState(page.value!, artifactState.value)

  function follow(event: Event): void {
    const change = (event as CustomEvent<PanelChange>).detail
    if (change.pageEl !== page.value) return
    isOpen.value = change.open
    if (change.open) feed()
  }

  watch(artifactState, () => void (isOpen.value && feed()))
  watch(state, () => taskSpacePanel.refresh(page.value!))
  watch(taskType, (type) => taskSpacePanel.setTaskType(taskId, type), { immediate: true })
  watch(workspace.isPrompting, (isPrompting) => void (isPrompting || autoOpenPanelAfterTurn()))
  onMounted(() => {
    const pageEl = page.value!
    taskSpacePanel.state$.addEventListener('change', follow)
    pageEl.addEventListener('chat:open-artifact', openArtifact)
    connectComposer(pageEl, (file) => composer.value!.attachFile(file))
    // Who opens a task comes for its conversation, which the panel would dim.
    if (taskSpacePanel.isOpen(taskId) && !dimsPage()) open()
  })
  onBeforeUnmount(() => {
    taskSpacePanel.destroy(page.value!)
    taskSpacePanel.state$.removeEventListener('change', follow)
  })

  return { isOpen, toggleTaskSpace, openTaskSpaceTab, openFileInPanel }
}
