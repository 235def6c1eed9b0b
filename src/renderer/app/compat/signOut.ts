import { pageStore } from '../../classic/storage/pageStore'
import { noteCutOff } from '../../conversation/sessions/noteCutOff'
import { releaseAll } from '../../conversation/sessions/workspaces'
import { readStoredSettings, SETTINGS_KEY } from '../../classic/storage/storedSettings'
import { forgetSignIn } from './signInSync'

/** A step that fails must not keep the others from clearing what they can. */
async function attempt(what: string, step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.warn(`[LegacyCompat] 退出登录清除${what} 失败:`, error)
  }
}

function removeSpindrelUser(): void {
  const { spindrelUser, ...others } = readStoredSettings()
  if (spindrelUser !== undefined) localStorage.setItem(SETTINGS_KEY, JSON.stringify(others))
}

export const dropSpindrelUser = () => attempt(' spindrelUser', removeSpindrelUser)

export interface SignOutOptions {
  /** The inspiration collection has a sign-in of its own, which an expired one here leaves alone. */
  keepInspiration?: boolean
}

export async function signOut({ keepInspiration }: SignOutOptions = {}): Promise<void> {
  noteCutOff()
  await attempt('对话', releaseAll)
  await attempt(' qf_authData', () => window.api?.authStoreRemove('qf_authData'))
  if (keepInspiration !== true) {
    await attempt('dido token', () => window.api?.clearInspirationToken())
    pageStore.remove('inspiration_authData')
  }
  await dropSpindrelUser()
  forgetSignIn()
}
