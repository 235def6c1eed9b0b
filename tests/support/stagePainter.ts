import type { Browser, CDPSession } from 'puppeteer-core'
import type { Session } from '../../src/shell/browser/connection'
import { createDrawingPainter } from '../../src/shell/windows/drawingPainter'
import { writeRefusal } from '../../src/shell/windows/drawingRequests'

/** Less than users have, since many tests wait for its end. */
const PATIENCE_MS = 1_500

const toSession = (client: CDPSession): Session =>
  ({
    send: client.send.bind(client),
    child: (id: string) => toSession(client.connection()!.session(id)!),
  }) as Session

/** Answers as the host does where a page asks for the picture of a drawing. */
export async function createStagePainter(browser: Browser) {
  const root = toSession(await browser.target().createCDPSession())
  const paint = createDrawingPainter(() => root, PATIENCE_MS)
  return async (address: string, width?: number): Promise<string> => {
    const drawing = Buffer.from(await (await fetch(address)).arrayBuffer())
    const trial = await paint(drawing.toString('base64'), async () => true, width)
    if (trial === 'itself') return drawing.toString()
    return typeof trial === 'string' ? writeRefusal('Too complex') : trial.pixels
  }
}
