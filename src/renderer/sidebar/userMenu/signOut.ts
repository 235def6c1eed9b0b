import { useSettingsStore } from '../../preferences/useSettingsStore'
import { forgetChoices } from './forgetChoices'

/** Leaves the tasks and the sandbox as they are, for the next sign-in. */
export async function signOut(goToLogin: () => void): Promise<void> {
  const settings = useSettingsStore()
  settings.setSpindrelUser()
  settings.clearModelCaches()
  await window.__qfUserMenuOnLogout?.()
  forgetChoices()
  goToLogin()
}
