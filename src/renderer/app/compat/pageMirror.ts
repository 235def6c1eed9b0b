import { pageStore } from '../../classic/storage/pageStore'
import { userIdOf } from '../../account/authEntry'

const DEFAULT_TOKEN_TTL_SECONDS = 315_360_000

const keep = (key: string, value: object) => pageStore.write(key, JSON.stringify(value))

/** The classic scripts read the sign-in from page storage, where this copy of it stands. */
export function writePageMirror(
  token: string,
  given?: unknown,
  user?: Readonly<Record<string, unknown>>,
): void {
  if (!token) return pageStore.remove('qf_authData', 'qf_userInfo')
  const isUsable = typeof given === 'number' && given > 0
  const expire = isUsable ? given : Math.floor(Date.now() / 1000) + DEFAULT_TOKEN_TTL_SECONDS
  keep('qf_userInfo', { ...user, user_id: String(userIdOf(user)) })
  keep('qf_authData', { token, expire })
}
