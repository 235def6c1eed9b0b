import type { Session } from '../browser/connection'

/**
 * An embedded frame can lead the whole page to an address that is opened without a request, so nobody
 * asks the host beforehand. The page then opens anew.
 */
export function returnToOwnPage(
  session: Session,
  mainFrameId: string,
  mayStay: (url: string) => boolean,
): void {
  let ownAddress = ''
  session.on('Page.frameNavigated', ({ frame: { id, url } }) => {
    if (id !== mainFrameId) return
    if (/^https?:/.test(url)) ownAddress = url
    else if (ownAddress && !mayStay(url))
      void session.send('Page.navigate', { url: ownAddress }).catch(() => {})
  })
}
