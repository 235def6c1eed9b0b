import { useSettingsStore } from '../../settings/useSettingsStore'
import { useUserStore } from './useUserStore'

/** Leaves the tasks and the sandbox as they are, for the next sign-in. */
export async function signOut(goToLogin: () => void): Promise<void> {
  const settings = useSettingsStore()
  settings.setSpindrelUser()
  settings.clearModelCaches()
  useUserStore().setUser(null)
  await window.__qfUserMenuOnLogout?.()
  goToLogin()
}
