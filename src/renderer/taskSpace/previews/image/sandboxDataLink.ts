/** Whether the sandbox's files can be reached. */
export async function isSandboxDataLinkReady(sessionKey?: string): Promise<boolean> {
  try {
    const link = await window.api.sandbox.getDataEndpoint(sessionKey)
    return /^https?:\/\//i.test(link)
  } catch {
    return false
  }
}
