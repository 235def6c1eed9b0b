/** After which the pocket has to be authorised anew. */
const LIFETIME_SECONDS = 7 * 24 * 3600

const now = () => Math.floor(Date.now() / 1000)

/** The pocket's own token; empty without one. It is no sign-in: the user's stays whatever becomes of it. */
export const getAuthToken = async (): Promise<string> =>
  (await window.api.getInspirationToken())?.token ?? ''

export const hasInspirationToken = async (): Promise<boolean> => (await getAuthToken()) !== ''

/** Empty also when it has run out. */
export async function getValidToken(): Promise<string> {
  const { token = '', expire = Infinity } = (await window.api.getInspirationToken()) ?? {}
  return expire > now() ? token : ''
}

/** False when it could not be stored. */
export const saveInspirationToken = (token: string): Promise<boolean> =>
  window.api.saveInspirationToken({ token, expire: now() + LIFETIME_SECONDS })

/** Forgets a refused token, unless another one has taken its place meanwhile. */
export async function clearInspirationTokenSafely(refused: string): Promise<void> {
  if ((await getAuthToken()) !== refused) return
  await window.api.clearInspirationToken()
  console.warn('[canvas-http] dido授权已失效，已清理dido token')
}
