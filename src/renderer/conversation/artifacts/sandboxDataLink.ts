/**
 * Whether the sandbox's files can be reached: until then a listing is empty without an error, just as
 * for an empty workspace.
 */
export async function isSandboxDataLinkReady(sessionKey?: string): Promise<boolean> {
  try {
    const link = await window.api.sandbox.getDataEndpoint(sessionKey)
    return /^https?:\/\//i.test(link)
  } catch {
    return false
  }
}
