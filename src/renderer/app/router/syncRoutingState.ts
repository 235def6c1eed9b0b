/*
 * Writes the page's name to the body, localStorage and, where present, AppState before it emits
 * PAGE_CHANGED, so listeners already find the new page in those places.
 */
import { getLegacyUserLabel } from '../compat/userLabel'
import { useLegacyBridge } from '../../classic/bridge/legacyBridge'

/** Tells the classic scripts which page is shown. */
export function syncRoutingState(page: string): void {
  document.body.dataset.page = page
  localStorage.setItem('qf_currentPage', page)
  if (window.AppState) {
    window.AppState.currentPage = page
    window.AppState.userLabel = getLegacyUserLabel()
    window.AppState.setCurrentPage?.(page)
  }
  const { events } = useLegacyBridge()
  events.emit(events.keys.PAGE_CHANGED, { page })
}
