/** Opens a link outside the page, and tells the pages around it when it is shown in a frame. */
export function openExternalUrl(rawUrl: string): void {
  if (!rawUrl) return
  const url = URL.canParse(rawUrl, location.href) ? new URL(rawUrl, location.href).href : rawUrl
  const { parent, top } = window
  if (parent !== window) {
    const message = { type: 'open-external', source: 'crv-canvas', url }
    try {
      for (const frame of new Set([parent, top])) frame?.postMessage(message, '*')
    } catch (error) {
      console.warn('[openExternalUrl] the surrounding page was not told:', error)
    }
  }
  const warn = (error: unknown) => console.warn('[openExternalUrl] not opened:', error)
  try {
    // A mail address is nothing for a new window.
    if (url.startsWith('mailto:')) window.api.openExternal(url).catch(warn)
    else window.open(url, '_blank')
  } catch (error) {
    warn(error)
  }
}
