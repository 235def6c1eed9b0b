import type { Page } from 'puppeteer-core'

/** What the page holds on to, in MB. */
export async function heapOf(page: Page): Promise<number> {
  const client = await page.createCDPSession()
  await client.send('HeapProfiler.collectGarbage')
  await client.detach()
  return (await page.metrics()).JSHeapUsedSize! / 2 ** 20
}

interface HeapSnapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[], ...unknown[]] } }
  nodes: number[]
}

/** The same without compiled code, of which the browser makes more the longer a page is used. */
export async function dataOf(page: Page): Promise<number> {
  const client = await page.createCDPSession()
  const pieces: string[] = []
  client.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => void pieces.push(chunk))
  await client.send('HeapProfiler.takeHeapSnapshot')
  await client.detach()
  const { snapshot, nodes } = JSON.parse(pieces.join('')) as HeapSnapshot
  const { node_fields: fields, node_types: types } = snapshot.meta
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')]
  let sum = 0
  for (let node = 0; node < nodes.length; node += fields.length)
    if (types[0][nodes[node + type]!] !== 'code') sum += nodes[node + size]!
  return sum / 2 ** 20
}
