import type { Session } from '../browser/connection'
import type { Rectangle } from '../types'

/** Runs in the page, as text. Sizes of a new window leave out its title bar, which is as high as this one's. */
function openBlank({ x = 40, y = 40, width, height }: Partial<Rectangle>): void {
  const place = {
    left: x,
    top: y,
    width: width && width - (outerWidth - innerWidth),
    height: height && height - (outerHeight - innerHeight),
  }
  const known = Object.entries(place).filter(([, value]) => value !== undefined)
  const features = known.map(([name, value]) => `${name}=${value}`)
  window.open('about:blank', '', ['popup', 'noopener', ...features].join())
}

/**
 * Has a page open a blank window like its own, which takes the browser a fraction of the time that
 * another launch does. By the answer, the window has arrived.
 */
export async function openFromPage(
  session: Session,
  frameId: string,
  bounds: Partial<Rectangle>,
): Promise<void> {
  // In a world of its own, where `open` doesn't ask the host.
  const { executionContextId } = await session.send('Page.createIsolatedWorld', { frameId })
  await session.send('Runtime.evaluate', {
    contextId: executionContextId,
    expression: `(${openBlank.toString()})(${JSON.stringify(bounds)})`,
    userGesture: true,
  })
}
