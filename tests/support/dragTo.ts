/*
 * Performs a drag between two elements with raw CDP input: the browser's own drag is intercepted,
 * and its data is then dispatched over the target.
 */
import type { Protocol } from 'devtools-protocol'
import type { Page } from 'puppeteer-core'

const middleOf = async (page: Page, selector: string) => {
  const { x, y, width, height } = (await (await page.waitForSelector(selector))!.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Drags an element of the page to another one, with what the page gives it to carry. */
export async function dragTo(page: Page, from: string, to: string): Promise<void> {
  const client = await page.createCDPSession()
  await client.send('Input.setInterceptDrags', { enabled: true })
  const [start, end] = [await middleOf(page, from), await middleOf(page, to)]
  // Listens before the mouse moves, or the event could pass unheard.
  const carried = new Promise<Protocol.Input.DragData>((resolve) =>
    client.once('Input.dragIntercepted', ({ data }) => resolve(data)),
  )
  const mouse = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', offset = 0) =>
    client.send('Input.dispatchMouseEvent', {
      type,
      x: start.x - offset,
      y: start.y,
      button: 'left',
      buttons: 1,
      clickCount: 1,
    })
  await mouse('mousePressed')
  // Neither move is awaited; the drag data that they set off is what the code waits for.
  void mouse('mouseMoved', 10)
  void mouse('mouseMoved', 30)
  const data = await carried
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await client.send('Input.dispatchDragEvent', { type, ...end, data })
  // The button went down at the start point and is let go there; the drop was already dispatched.
  await mouse('mouseReleased')
  await client.send('Input.setInterceptDrags', { enabled: false })
  await client.detach()
}
