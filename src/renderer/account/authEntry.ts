type Fields = Readonly<Record<string, unknown>>

/** The host's sign-in entry has had several shapes; these read all of them. */
export const asAuthEntry = (value: unknown): Record<string, unknown> | undefined =>
  typeof value === 'object' && value && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : undefined

const firstTruthy = (record: Fields | undefined, names: string[]) =>
  names.map((name) => record?.[name]).find(Boolean)

export function extractToken(entry?: Fields): string {
  const token = firstTruthy(entry, ['token', 'authToken', 'access_token'])
  return typeof token === 'string' ? token : ''
}

function extractUserInfo(entry?: Fields): Fields | undefined {
  const nested = ['userInfo', 'user', 'profile', 'user_info']
    .map((name) => asAuthEntry(entry?.[name]))
    .find(Boolean)
  if (nested) return nested
  const isUser = typeof entry?.nickname === 'string' || typeof entry?.Nickname === 'string'
  return isUser ? entry : undefined
}

const USER_IDS = ['userId', 'UserId', 'uid', 'openid', 'OpenId', 'unionid', 'UnionId', 'user_id']

/** The first present one, empty or not. */
export const userIdOf = (user?: Fields) =>
  USER_IDS.map((name) => user?.[name]).find((value) => value != null)

/** What the sign-in says of its user, filled up from the backend's record of the same user. */
export function joinUserRecords(entry?: Fields, record?: Fields): Fields | undefined {
  const user = extractUserInfo(entry)
  const id = userIdOf(user)
  const isSameUser = id === undefined || String(id) === String(userIdOf(record))
  return isSameUser && record ? { ...record, ...user } : user
}

/** Tells two accounts apart. */
export function buildUserMarker(user?: Fields): string {
  const ids = ['uid', 'userId', 'UserId', 'openid', 'OpenId', 'unionid', 'UnionId']
  const id = firstTruthy(user, ids)
  if (typeof id === 'string' || typeof id === 'number') return String(id)
  const name = firstTruthy(user, ['nickname', 'Nickname', 'username', 'UserName'])
  return typeof name === 'string' ? name : ''
}
