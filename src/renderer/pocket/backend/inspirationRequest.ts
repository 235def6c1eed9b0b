import { sendToBackend, unwrapReply } from '../../backend/sendToBackend'
import type { Reply, Wanted } from '../../backend/sendToBackend'
import { clearInspirationTokenSafely, getAuthToken } from './inspirationToken'

/** The pocket's token has run out, or there is none: only a new authorisation helps. */
export class TokenRefused extends Error {}

async function send(wanted: Wanted, token: string): Promise<Reply> {
  const response = await sendToBackend(wanted, token, 'inspiration')
  if (response.status === 401) {
    void clearInspirationTokenSafely(token)
    throw new TokenRefused('dido授权已失效，请重新扫码授权')
  }
  if (response.status < 200 || response.status >= 300)
    throw new Error(response.error || `请求失败（${response.status}）`)
  // A network that asks for a sign-in answers with a page of its own: that is no empty list.
  if (typeof response.data !== 'object') throw new Error(`请求失败（${response.status}）`)
  return unwrapReply(response.data)
}

/** In the name of whoever authorised the pocket, who need not be the signed-in user. */
export const request = {
  get: async (wanted: Omit<Wanted, 'data'>): Promise<Reply> => send(wanted, await getAuthToken()),
  post: async ({ data = {}, ...wanted }: Wanted): Promise<Reply> =>
    send({ ...wanted, data }, await getAuthToken()),
}

/** Reads what everybody may read: a refused token is left out, and doesn't stand in the way. */
export async function getPublic(wanted: Wanted): Promise<Reply> {
  const token = await getAuthToken()
  try {
    return await send(wanted, token)
  } catch (error) {
    if (token && error instanceof TokenRefused) return send(wanted, '')
    throw error
  }
}
