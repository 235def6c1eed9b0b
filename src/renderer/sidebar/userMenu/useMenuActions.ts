/*
 * Maps the action names of the menu entries to what they do; an unknown name gives undefined, so
 * callers have to check.
 */
import { useRouter } from 'vue-router'
import { useSettingsStore } from '../../preferences/useSettingsStore'
import { handleClearSandbox } from './clearSandbox'
import { signOut } from './signOut'

export function useMenuActions(): Record<string, (() => void) | undefined> {
  // Fetched during setup, because useRouter injects and the actions run later.
  const router = useRouter()
  const settings = useSettingsStore()
  const open = (name: string) => void router.push({ name })
  return {
    settings: () => open('settings'),
    update: () => window.__qfUserMenuOnUpdate?.(),
    clearSandbox: () => void handleClearSandbox(() => open('home')),
    openLogs: () => void window.api.openLogsFolder(),
    'lang-zh-CN': () => settings.setLanguage('zh-CN'),
    'lang-en-US': () => settings.setLanguage('en-US'),
    // Replaces the history entry, so that going back doesn't lead to the page that was left.
    logout: () => void signOut(() => void router.replace({ name: 'login' })),
  }
}
