import { workspaceOf } from '../conversation/artifacts/taskWorkspace'
import { registerTaskType } from '../tasks/localTasks'
import { markOfflineCache } from '../tasks/offlineCacheState'
import { isFullscreen } from './frame/fullscreen'
import { refreshPrimaryAction } from './frame/refreshTexts'
import { showList } from './frame/views'
import { followWorkspace, listFiles } from './lists/followWorkspace'
import { renderPanes } from './lists/renderPanes'
import { detachPanel, mountPanel } from './mountPanel'
import { openFilePreview } from './opening/openFilePreview'
import { instanceMap } from './panels'
import { readOpenFlag, writeOpenFlag, writePreviewPath } from './storedState'
import type { ArtifactState, PanelState, TabName } from './types'

export interface PanelChange {
  pageEl: Element
  taskId: string
  open: boolean
}

const state$ = new EventTarget()

const announce = ({ pageEl, taskId }: PanelState, open: boolean) =>
  state$.dispatchEvent(new CustomEvent<PanelChange>('change', { detail: { pageEl, taskId, open } }))

const getMountedTaskId = (pageEl: Element): string | null => instanceMap.get(pageEl)?.taskId ?? null

/** Takes the panel out of a page; the task comes back with it. */
function destroy(pageEl: Element): void {
  const state = instanceMap.get(pageEl)
  if (!state) return
  detachPanel(state)
  announce(state, false)
}

/** As the user closes it: the task forgets that it had one. */
function close(pageEl: Element): void {
  const taskId = getMountedTaskId(pageEl)
  if (!taskId) return
  writeOpenFlag(taskId, false)
  writePreviewPath(taskId, null)
  destroy(pageEl)
}

/** Shows a task's panel in a page, which carries a class as long as it does. */
function open(pageEl: HTMLElement | null, taskId: string, pageModifier: string): void {
  if (!pageEl || !taskId) return
  writeOpenFlag(taskId, true)
  const mounted = instanceMap.get(pageEl)
  if (mounted?.taskId === taskId) return listFiles(mounted)
  destroy(pageEl)
  const state = mountPanel(pageEl, taskId, pageModifier, () => close(pageEl))
  followWorkspace(state)
  listFiles(state)
  announce(state, true)
}

/** The files of a task beside its conversation: at most one panel in each page. */
export const taskSpacePanel = {
  open,
  close,
  destroy,
  getMountedTaskId,
  toggle(pageEl: HTMLElement, taskId: string, pageModifier: string): void {
    if (taskId && getMountedTaskId(pageEl) === taskId) close(pageEl)
    else open(pageEl, taskId, pageModifier)
  },
  /** Asks again which files there are. */
  refresh(pageEl: Element): void {
    const state = instanceMap.get(pageEl)
    if (state) listFiles(state)
  },
  /** Whether the user left the task with its panel open. */
  isOpen: readOpenFlag,
  isFullscreen(pageEl: Element): boolean {
    const state = instanceMap.get(pageEl)
    return state !== undefined && isFullscreen(state)
  },
  /** True when a list has the file; one that none has is looked for in the workspace. */
  openFilePreview(pageEl: Element, rawPath: string): boolean {
    const state = instanceMap.get(pageEl)
    return state !== undefined && openFilePreview(state, rawPath)
  },
  setArtifactState(pageEl: Element, artifactState: ArtifactState): void {
    const state = instanceMap.get(pageEl)
    if (!state) return
    state.artifactState = artifactState
    renderPanes(state)
    workspaceOf(state.taskId).listSoon()
  },
  selectTab(pageEl: Element, tab: TabName): void {
    const state = instanceMap.get(pageEl)
    if (state) showList(state, tab)
  },
  /** The task's media and files come from the chat cache from now on, or no longer. */
  setOfflineCache: markOfflineCache,
  setTaskType(taskId: string, taskType: string): void {
    registerTaskType(taskId, taskType)
    for (const state of instanceMap.values())
      if (state.taskId === taskId) refreshPrimaryAction(state)
  },
  /** Says "change" whenever a panel comes or goes; its detail is a `PanelChange`. */
  state$,
}
