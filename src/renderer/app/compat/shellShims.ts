import type { Router } from 'vue-router'
import { getLegacyUserLabel, setLegacyUserLabel } from './userLabel'

const createAppState = () => ({
  currentPage: '',
  /** The task whose conversation is on the screen. */
  currentChatId: '',
  userLabel: getLegacyUserLabel(),
  settings: {},
  setCurrentPage(page: string) {
    this.currentPage = page
  },
  setUserLabel(label: string) {
    this.userLabel = label
    setLegacyUserLabel(label)
  },
  saveSettings() {},
})

const createRouterShim = (router: Router) => ({
  __QF_BRIDGE__: true,
  navigateTo: (page: string) => void router.push({ name: page }),
  restore: () => void router.push({ name: 'home' }),
  bindNavigation() {},
})

/** Stands in for the page shell that the classic scripts were written against. */
export function ensureLegacyBridge(router: Router): void {
  const shim = createAppState()
  window.AppState ??= shim
  window.AppState.settings ??= {}
  window.AppState.setUserLabel ??= shim.setUserLabel
  window.AppState.saveSettings ??= shim.saveSettings
  if (window.Router?.__QF_BRIDGE__ !== true) window.Router = createRouterShim(router)
  window.Sidebar ??= { triggerAdminPortal() {}, updateAdminEntryVisibility() {} }
}

export type AppState = Partial<ReturnType<typeof createAppState>>
export type RouterShim = ReturnType<typeof createRouterShim>
