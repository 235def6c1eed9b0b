import type { AuthData } from '../../../shared/auth'
import { log } from '../text/hostLog'
import { loadConfig } from './backendAddress'
import { AUTH_KEY, saveUserInfo } from './mirrors'
import { getUserInfo } from './zobrin'

async function storedToken(): Promise<string> {
  try {
    const auth = (await window.api.authStoreGet(AUTH_KEY)) as AuthData | null
    return auth?.token ?? ''
  } catch {
    return ''
  }
}

/** Once at each start, since the record of the sign-in may be old or missing. */
export async function refreshUserInfoFromServer(): Promise<void> {
  const token = await storedToken()
  if (!token) return log('[Auth] 未登录，跳过启动时刷新用户信息')
  await loadConfig()
  try {
    const record = await getUserInfo(true, token)
    // Storage is kept apart by this id, so a reply without it must not replace the stored record.
    if (!record.user_id) throw new Error('响应缺少 user_id')
    if ((await storedToken()) !== token) throw new Error('登录用户已变化')
    saveUserInfo(record)
    log('[Auth] 启动时刷新用户信息成功')
  } catch (error) {
    log(`[Auth] 启动时刷新用户信息失败（忽略）: ${(error as Error).message}`)
  }
}
