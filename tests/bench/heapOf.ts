import type { Page } from 'puppeteer-core'

/** What the page holds on to, in MB. */
export async function heapOf(page: Page): Promise<number> {
  const client = await page.createCDPSession()
  await client.send('HeapProfiler.collectGarbage')
  await client.detach()
  return (await page.metrics()).JSHeapUsedSize! / 2 ** 20
}
