import { onMounted, onUnmounted, shallowRef } from 'vue'
import type { PopupAnchor } from '../../ui'

const GAP = 8

/** Anybody may open the menu through the window; the sidebar's user entry does. */
export function useUserMenu() {
  const anchor = shallowRef<PopupAnchor>()

  const hide = () => void (anchor.value = undefined)
  /** With the menu's lower left corner there, `bottom` counted from the lower edge of the window. */
  function show(left: number, bottom: number): void {
    const corner = new DOMRect(left, window.innerHeight - bottom + GAP)
    anchor.value = { getBoundingClientRect: () => corner }
  }
  const toggle = (entry: Element) => void (anchor.value = anchor.value ? undefined : entry)

  onMounted(() =>
    Object.assign(window, {
      __qfShowUserMenu: show,
      __qfHideUserMenu: hide,
      __qfToggleUserMenu: toggle,
      __qfIsUserMenuVisible: () => anchor.value !== undefined,
    }),
  )
  onUnmounted(() => {
    if (window.__qfShowUserMenu === show) delete window.__qfShowUserMenu
    if (window.__qfHideUserMenu === hide) delete window.__qfHideUserMenu
    if (window.__qfToggleUserMenu === toggle) delete window.__qfToggleUserMenu
    delete window.__qfIsUserMenuVisible
  })
  return { anchor, hide }
}
