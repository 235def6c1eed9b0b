/** The pocket's own token; empty without one. It is no sign-in: the user's stays whatever becomes of it. */
export const getAuthToken = async (): Promise<string> =>
  (await window.api.getInspirationToken())?.token ?? ''

/** Forgets a refused token, unless another one has taken its place meanwhile. */
export async function clearInspirationTokenSafely(refused: string): Promise<void> {
  if ((await getAuthToken()) !== refused) return
  await window.api.clearInspirationToken()
  console.warn('[canvas-http] dido授权已失效，已清理dido token')
}

export const hasInspirationToken = async (): Promise<boolean> => (await getAuthToken()) !== ''
