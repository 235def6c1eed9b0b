/*
 * Derives from the current route whether the sidebar shows and which entry is marked, and sends
 * the router to pages and tasks. The pages handed in are matched by route name, and the computed
 * values follow each navigation. Where the canvas entry leads is decided only at the click, from
 * the remembered editor route and its permit.
 */
import { computed } from 'vue'
import { START_LOCATION, useRouter } from 'vue-router'
import {
  clearCanvasEditorCachePermit,
  clearRememberedCanvasEditorRoute,
  consumeCanvasEditorCachePermit,
  getRememberedCanvasEditorRoute,
} from '../canvas/editorMemory'
import { useTaskStore } from '../tasks/useTaskStore'
import type { SidebarPage } from './sidebarPage'

export function useNavigation(pages: SidebarPage[]) {
  const router = useRouter()
  const { currentRoute } = router
  const tasks = useTaskStore()

  // A route may have no name, which gives an empty string here.
  const currentPage = computed(() => String(currentRoute.value.name ?? ''))
  const shownPage = computed(() => pages.find(({ name }) => name === currentPage.value))
  // Before the first navigation nobody knows yet whether the sidebar belongs there.
  const showSidebar = computed(
    () => currentRoute.value !== START_LOCATION && !shownPage.value?.isSignedOut,
  )
  /** The page whose entry is marked. */
  const activePage = computed(() => {
    const sidebar = shownPage.value?.sidebar
    return sidebar && 'within' in sidebar ? sidebar.within : currentPage.value
  })

  /** The canvas entry leads back into the editor that was left for another page, if it is kept. */
  function canvasTarget() {
    // From within the editor the entry leads out to the canvas page, so the remembered route is
    // dropped first.
    if (currentPage.value === 'canvas-editor') clearRememberedCanvasEditorRoute()
    else if (currentPage.value !== 'canvas') {
      const path = getRememberedCanvasEditorRoute()?.path
      // The path is checked first, so the permit is consumed only if there is somewhere to go.
      // Every other way ends with the permit cleared.
      if (path && consumeCanvasEditorCachePermit()) return path
    }
    clearCanvasEditorCachePermit()
    return { name: 'canvas' }
  }

  const isBesideCanvas = () => currentPage.value === 'canvas-editor'

  const navigate = (page: string) =>
    void router.push(page === 'canvas' ? canvasTarget() : { name: page })

  function openTaskFromSidebar(taskId: string): void {
    const task = tasks.getById(taskId)
    if (!task) return
    // The task's own time goes along with the mark, so that reading it isn't passed on as a newer
    // change.
    if (task.unread) tasks.update(taskId, { unread: false, updatedAt: task.updatedAt })
    void router.push({ name: 'chat', query: { sessionId: taskId } })
  }

  return { showSidebar, activePage, isBesideCanvas, navigate, openTaskFromSidebar }
}
