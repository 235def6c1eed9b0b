/*
 * Loads three drawings into the program's page by network, asset and data addresses and compares
 * their natural widths. A small server in the test plays the storage and has to listen before the
 * program is configured with its address. The browser reports 60 for an honest drawing and 480 for
 * the line that replaces an endless one.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { endlessDrawings } from '../support/endlessDrawings'
import { useProgram } from '../support/useProgram'

const SIZE = 'width="60" height="40"'
const draw = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg" ${SIZE}>${content}</svg>`
const drawings = [
  draw('<rect width="9" height="9"/>'),
  draw('<rect width="9" height="9" stroke="red" stroke-dasharray="2"/>'),
  endlessDrawings(SIZE)[0]![1],
]

/** A storage whose addresses don't tell what they hold. A browser shows what comes with a 404 as well. */
const storage = createServer(({ url }, response) => {
  // The path carries both answers: /404/2.png gives status 404 with the third drawing, as SVG in
  // spite of its ending.
  const [, status, index] = /(\d+)\/(\d+)\.png$/.exec(url!)!
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' }
  response.writeHead(Number(status), headers).end(drawings[Number(index)])
})
// Port 0 lets the system pick a free one, which is known only after listening has begun.
await new Promise<void>((resolve) => storage.listen(0, '127.0.0.1', resolve))
afterAll(() => void storage.close())

const storageUrl = `http://127.0.0.1:${(storage.address() as AddressInfo).port}`
const inUse = useProgram({ signedIn: false, config: { storageUrl } })

/**
 * decode waits for loading and rejects when the address yields no picture, which the last test
 * relies on.
 */
const widthOf = (address: string) =>
  inUse.program.page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src })
    document.body.append(image)
    await image.decode()
    return image.naturalWidth
  }, address)

test('a drawing without end shows as a line wherever it is loaded from, and honest ones as they are', async () => {
  const { page, userData } = inUse.program
  const folder = path.join(userData, 'canvas-assets')
  mkdirSync(folder, { recursive: true })
  drawings.forEach((drawing, index) => writeFileSync(path.join(folder, `${index}.svg`), drawing))
  const addressesOf = (drawing: string, index: number) => [
    ...[200, 404].map((status) => `${storageUrl}/${status}/${index}.png`),
    `app://canvas-asset/${index}.svg`,
    `data:image/svg+xml,${encodeURIComponent(drawing)}`,
  ]
  // The second time they come from the browser's cache.
  for (let times = 0; times < 2; times++) {
    await page.reload()
    await page.waitForSelector('.signed-out')
    const widths = await Promise.all(drawings.flatMap(addressesOf).map(widthOf))
    // Three drawings at four addresses each make twelve widths: eight times 60, then four times
    // 480.
    expect(widths).toEqual([60, 60, 480].flatMap((width) => Array.from({ length: 4 }, () => width)))
    // A screenshot needs a painted page, so a drawing that can't be painted to its end would be
    // noticed here.
    await page.screenshot()
  }
})

test('a drawing may be larger than any address', async () => {
  // Base64 turns these three million signs into about four million.
  const large = draw(`<desc>${'x'.repeat(3_000_000)}</desc><rect stroke-dasharray="2"/>`)
  expect(await widthOf(`data:image/svg+xml;base64,${btoa(large)}`)).toBe(60)
})

test('nothing else is fetched for a page that asks for a drawing', async () => {
  // The inner address does lead to a drawing, so the failure comes from the page's host and not
  // from an empty answer.
  const address = `http://page.localhost/drawing?${encodeURIComponent(`${storageUrl}/200/0.png`)}`
  await expect(widthOf(address)).rejects.toThrow()
})
