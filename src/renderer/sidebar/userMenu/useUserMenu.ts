import { useEventListener } from '@vueuse/core'
import { onMounted, onUnmounted, reactive } from 'vue'

const GAP = 8

/** Anybody may open the menu through the window; the sidebar's user entry does. */
export function useUserMenu() {
  const place = reactive({ visible: false, left: 0, bottom: 0 })

  const hide = () => void (place.visible = false)
  const show = (left: number, bottom: number) =>
    void Object.assign(place, { visible: true, left, bottom })

  /** Keys go on from the entry that opened the menu. */
  function leave(): void {
    hide()
    document.getElementById('btn-settings')?.focus()
  }

  function toggle(anchor: Element): void {
    const { left, top } = anchor.getBoundingClientRect()
    if (place.visible) hide()
    else show(left, window.innerHeight - top + GAP)
  }

  // The entry toggles the menu by itself. Captured, since some buttons keep their clicks to themselves.
  function hideOnOutsideClick({ target }: Event): void {
    if (place.visible && !(target as Element).closest('#user-menu, #btn-settings')) hide()
  }
  useEventListener(document, 'click', hideOnOutsideClick, { capture: true })
  useEventListener(document, 'keydown', ({ key }) => {
    if (place.visible && (key === 'Escape' || key === 'Tab')) leave()
  })

  onMounted(() =>
    Object.assign(window, {
      __qfShowUserMenu: show,
      __qfHideUserMenu: hide,
      __qfToggleUserMenu: toggle,
      __qfIsUserMenuVisible: () => place.visible,
    }),
  )
  onUnmounted(() => {
    if (window.__qfShowUserMenu === show) delete window.__qfShowUserMenu
    if (window.__qfHideUserMenu === hide) delete window.__qfHideUserMenu
    if (window.__qfToggleUserMenu === toggle) delete window.__qfToggleUserMenu
    delete window.__qfIsUserMenuVisible
  })
  return { place, leave }
}
