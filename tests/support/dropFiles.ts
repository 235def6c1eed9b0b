import type { Page } from 'puppeteer-core'

/** Drops files or folders of this machine, as from a file manager. */
export async function dropFiles(page: Page, target: string, files: string[]): Promise<void> {
  const client = await page.createCDPSession()
  const box = (await (await page.waitForSelector(target))!.boundingBox())!
  const data = { items: [], files, dragOperationsMask: 1 }
  const place = { x: box.x + box.width / 2, y: box.y + box.height - 10, data }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await client.send('Input.dispatchDragEvent', { type, ...place })
  await client.detach()
}
