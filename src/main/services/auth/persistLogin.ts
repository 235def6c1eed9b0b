import { setTimeout as wait } from 'node:timers/promises'
import type { TokenReply } from '../../../shared/hostServices'
import type { AuthData, RoleItem } from '../../../shared/auth'
import { sendToAllWindows } from '../ipc/push'
import { hostLog } from '../log/hostLog'
import { reportBusiness } from '../report'
import { announceAccountLeft } from './accountLeft'
import { changeAuthStore } from './authStore'
import { getCurrentToken, getCurrentUserId } from './signedIn'
import { fetchUserInfo, normalizeUserInfo } from './userRecord'

const TEN_YEARS_S = 315_360_000
const FIRST_PAUSE_MS = 1_000
const LONGEST_PAUSE_MS = 30_000

/** Whose sessions may still be open, also while nobody knows yet who has signed in since. */
let previousUser = ''

/** A sign-in that is gone at the next start is none. */
function keep(change: Parameters<typeof changeAuthStore>[0]): void {
  if (!changeAuthStore(change)) throw new Error('登录失败：无法保存登录凭证')
}

function persistLoginToken(token: string): void {
  const expire = Math.floor(Date.now() / 1000) + TEN_YEARS_S
  keep((store) => {
    store.qf_authData = { token, expire }
    // Whoever this is must not be taken for the user before.
    delete store.qf_userInfo
  })
  hostLog.info(`[Auth] 登录 token 已写入 qf_authData（长度 ${token.length}）`)
}

/** True once the store knows the user; false when somebody else has signed in or out meanwhile. */
async function persistUserInfo(token: string, role?: RoleItem): Promise<boolean> {
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(pause * 2, LONGEST_PAUSE_MS)) {
    const record = await fetchUserInfo(token)
    if (getCurrentToken() !== token) return false
    const userInfo = normalizeUserInfo(record, role)
    if (userInfo.userId) {
      keep((store) => {
        store.qf_authData = { ...(store.qf_authData as AuthData), userInfo }
        if (record) store.qf_userInfo = record
      })
      const who = userInfo.Nickname || userInfo.userId
      hostLog.info(`[Auth] 用户信息已写入 qf_authData.userInfo（${who}）`)
      return true
    }
    sendToAllWindows('auth:userPending', null)
    await wait(pause, undefined, { ref: false })
    if (getCurrentToken() !== token) return false
  }
}

/** Nobody is in before it is known who they are, since all that is kept belongs to a user. */
async function letIn(token: string, role?: RoleItem): Promise<boolean> {
  if (!(await persistUserInfo(token, role))) return false
  if (previousUser && previousUser !== getCurrentUserId()) announceAccountLeft()
  previousUser = ''
  // Early in a start the splash may still be the window in front.
  sendToAllWindows('auth:login', null)
  return true
}

/** Completes a sign-in: the token first, so that a slow user record never loses it. */
export async function persistLogin(reply: TokenReply, chosen?: RoleItem): Promise<void> {
  if (!reply?.Token) throw new Error('登录失败：未返回有效登录凭证')
  previousUser = getCurrentUserId() || previousUser
  persistLoginToken(reply.Token)
  const roles = reply.RoleList ?? []
  if (await letIn(reply.Token, roles.length === 1 ? roles[0] : chosen))
    reportBusiness({ name: 'login', status: 'success', role_count: roles.length })
}

/** The program ended before it knew who had signed in. */
export async function resumeLogin(): Promise<void> {
  const token = getCurrentToken()
  if (!token || getCurrentUserId()) return
  await letIn(token).catch((error) => hostLog.error('[Auth] 恢复登录失败:', error))
}
