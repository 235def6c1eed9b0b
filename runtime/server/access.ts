import { randomBytes } from 'node:crypto'
import type { IncomingHttpHeaders } from 'node:http'

const secret = () => randomBytes(32).toString('base64url')

/** Lets in only whoever read the token on this process's output, and no page that a browser shows. */
export function createAccess() {
  const token = secret()
  const cookie = `zuv-auth-${secret().slice(0, 8)}=${secret()}`
  return {
    token,
    cookie,
    isAllowed: ({ cookie: given = '', origin }: IncomingHttpHeaders, own: string): boolean =>
      origin === own && given.split(/;\s*/).includes(cookie),
  }
}

export type Access = ReturnType<typeof createAccess>
