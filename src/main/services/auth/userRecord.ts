import type { RoleItem, UserInfo } from '../../../shared/auth'
import { hostLog } from '../log/hostLog'
import { mainHttpRequest } from '../http/mainHttpRequest'
import { buildApiUrl, getAuthConfig } from './authConfig'

export type BackendUser = Record<string, any>

const USER_INFO_TIMEOUT_MS = 8_000

/** The backend's record of the token's user; nothing when it can't be had. */
export async function fetchUserInfo(token: string): Promise<BackendUser | null> {
  if (!getAuthConfig().apiUrl) {
    hostLog.info('[Auth] apiUrl 未配置，跳过拉取用户信息')
    return null
  }
  const { status, data, error } = await mainHttpRequest({
    url: buildApiUrl('/token/v1/userinfo'),
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: token },
    body: JSON.stringify({ token }),
    timeoutMs: USER_INFO_TIMEOUT_MS,
    label: '获取登录用户信息',
  })
  if (status < 200 || status > 299) {
    hostLog.warn(`[Auth] 拉取用户信息失败（HTTP ${status}）: ${error ?? ''}`)
    return null
  }
  if (data?.code !== undefined && data.code !== 0) {
    hostLog.warn(`[Auth] 拉取用户信息业务失败: code=${data.code} ${data.msg ?? ''}`)
    return null
  }
  const payload = data?.data ?? data
  return typeof payload === 'object' && payload ? payload : null
}

/** The backend's fields win; the chosen role fills the gaps. */
export function normalizeUserInfo(record?: BackendUser | null, role?: RoleItem): UserInfo {
  const id = String(record?.user_id ?? role?.UserId ?? '')
  const name = String(record?.username || role?.UserName || '')
  const school = String(record?.school_name || role?.SchoolName || '')
  const avatar = record?.avatar || ''
  const logo = record?.school_logo || ''
  return {
    ...record,
    userId: id,
    user_id: id,
    UserName: name,
    username: name,
    Nickname: name,
    nickname: name,
    school_name: school,
    SchoolName: school,
    schoolCode: String(record?.school_code || role?.CorpCode || ''),
    role_id: record?.role_id ?? role?.RoleId ?? '',
    avatar,
    school_logo: logo,
    avatarUrl: avatar || logo,
  }
}
