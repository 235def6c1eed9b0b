type Fields = Record<string, unknown>

const asRecord = (value: unknown): Fields | undefined =>
  typeof value === 'object' && value && !Array.isArray(value) ? (value as Fields) : undefined

const firstTruthy = (record: Fields | undefined, names: string[]) =>
  names.map((name) => record?.[name]).find(Boolean)

/** The host's sign-in entry has had several shapes; these read all of them. */
export const asAuthEntry = asRecord

export function extractToken(entry?: Fields): string {
  const token = firstTruthy(entry, ['token', 'authToken', 'access_token'])
  return typeof token === 'string' ? token : ''
}

export function extractUserInfo(entry?: Fields): Fields | undefined {
  const nested = ['userInfo', 'user', 'profile', 'user_info']
    .map((name) => asRecord(entry?.[name]))
    .find(Boolean)
  if (nested) return nested
  const isUser = typeof entry?.nickname === 'string' || typeof entry?.Nickname === 'string'
  return isUser ? entry : undefined
}

/** Tells two accounts apart. */
export function buildUserMarker(user?: Fields): string {
  const ids = ['uid', 'userId', 'UserId', 'openid', 'OpenId', 'unionid', 'UnionId']
  const id = firstTruthy(user, ids)
  if (typeof id === 'string' || typeof id === 'number') return String(id)
  const name = firstTruthy(user, ['nickname', 'Nickname', 'username', 'UserName'])
  return typeof name === 'string' ? name : ''
}
