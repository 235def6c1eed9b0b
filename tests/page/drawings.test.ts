import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { endlessDrawings } from '../support/endlessDrawings'
import { useProgram } from '../support/useProgram'

const SIZE = 'width="60" height="40"'
const honest = `<svg xmlns="http://www.w3.org/2000/svg" ${SIZE}><rect width="9" height="9"/></svg>`
const drawings = [honest, ...endlessDrawings(SIZE).map(([, drawing]) => drawing)]

/** A storage whose addresses don't tell what they hold. A browser shows what comes with a 404 as well. */
const storage = createServer(({ url }, response) => {
  const [, status, index] = /(\d+)\/(\d+)\.png$/.exec(url!)!
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' }
  response.writeHead(Number(status), headers).end(drawings[Number(index)])
})
await new Promise<void>((resolve) => storage.listen(0, '127.0.0.1', resolve))
afterAll(() => void storage.close())

const storageUrl = `http://127.0.0.1:${(storage.address() as AddressInfo).port}`
const inUse = useProgram({ signedIn: false, config: { storageUrl } })

const widthOf = (address: string) =>
  inUse.program.page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src })
    document.body.append(image)
    await image.decode()
    return image.naturalWidth
  }, address)

test('a drawing without end shows as a line wherever it is loaded from, and an honest one as it is', async () => {
  const { page, userData } = inUse.program
  const folder = path.join(userData, 'canvas-assets')
  mkdirSync(folder, { recursive: true })
  drawings.forEach((drawing, index) => writeFileSync(path.join(folder, `${index}.svg`), drawing))
  const addresses = drawings.flatMap((_, index) => [
    ...[200, 404].map((status) => `${storageUrl}/${status}/${index}.png`),
    `app://canvas-asset/${index}.svg`,
  ])
  // The second time they come from the browser's cache.
  for (let times = 0; times < 2; times++) {
    await page.reload()
    await page.waitForSelector('.signed-out')
    const widths = await Promise.all(addresses.map(widthOf))
    expect([...widths.splice(0, 3), ...new Set(widths)]).toEqual([60, 60, 60, 480])
    await page.screenshot()
  }
})
