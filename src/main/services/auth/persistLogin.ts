import type { TokenReply } from '../../../shared/hostServices'
import type { AuthData, RoleItem } from '../../../shared/auth'
import { sendToAllWindows } from '../ipc/push'
import { hostLog } from '../log/hostLog'
import { reportBusiness } from '../report'
import { announceAccountLeft } from './accountLeft'
import { changeAuthStore, setAuthEntry } from './authStore'
import { getCurrentToken, getCurrentUserId } from './signedIn'
import { fetchUserInfo, normalizeUserInfo } from './userRecord'
import type { BackendUser } from './userRecord'

const TEN_YEARS_S = 315_360_000

function persistLoginToken(token: string): void {
  const expire = Math.floor(Date.now() / 1000) + TEN_YEARS_S
  // A sign-in that is gone at the next start is none.
  if (!setAuthEntry('qf_authData', { token, expire })) throw new Error('登录失败：无法保存登录凭证')
  hostLog.info(`[Auth] 登录 token 已写入 qf_authData（长度 ${token.length}）`)
}

function persistUserInfo(record: BackendUser | null, role?: RoleItem): void {
  const userInfo = normalizeUserInfo(record, role)
  const isKept = changeAuthStore((store) => {
    store.qf_authData = { ...(store.qf_authData as AuthData), userInfo }
    if (record) store.qf_userInfo = record
  })
  if (!isKept) return
  const who = userInfo.Nickname || userInfo.userId
  hostLog.info(`[Auth] 用户信息已写入 qf_authData.userInfo（${who}）`)
}

/** Completes a sign-in: the token first, so that a slow user record never loses it. */
export async function persistLogin(reply: TokenReply, chosen?: RoleItem): Promise<void> {
  if (!reply?.Token) throw new Error('登录失败：未返回有效登录凭证')
  const previousUser = getCurrentUserId()
  persistLoginToken(reply.Token)
  const record = await fetchUserInfo(reply.Token)
  // Whoever signed in or out meanwhile must not become this user.
  if (getCurrentToken() !== reply.Token) return
  const roles = reply.RoleList ?? []
  persistUserInfo(record, roles.length === 1 ? roles[0] : chosen)
  if (previousUser && previousUser !== getCurrentUserId()) announceAccountLeft()
  // Early in a start the splash may still be the window in front.
  sendToAllWindows('auth:login', null)
  reportBusiness({ name: 'login', status: 'success', role_count: roles.length })
}
