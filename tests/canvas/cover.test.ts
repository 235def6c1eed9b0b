/*
 * Checks the cover picture that the list of canvases shows: that it looks like the board, has all
 * cards in it, waits for scrolling to end and is not held up by endless drawings. Tests open a
 * canvas and poll `readBoards` until its cover is there, and two of them compare single pixels
 * through `coloursAt`. One program serves all tests, so the later ones look up their canvas by id
 * rather than by its place in the list.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { beforeAll, expect, test } from 'vitest'
import { enterApplication } from '../support/enterApplication'
import { endlessDrawings } from '../support/endlessDrawings'
import { createCanvas, layOutCanvas, openCanvas } from '../support/openCanvas'
import { useProgram } from '../support/useProgram'
import { readBoards } from './readBoards'

const inUse = useProgram({ signedIn: false })
// The program starts signed out, so it has to be entered once before any canvas can be opened.
beforeAll(() => enterApplication(inUse.program.page, inUse.workplace))

interface Place {
  x: number
  y: number
}

/** Red, green and blue at these places of a picture. */
const coloursAt = (page: Page, picture: Uint8Array, places: Place[]) =>
  page.evaluate(
    async (data, points) => {
      // The browser does the decoding. The picture travels as a base64 data URL, since arguments
      // of `evaluate` must be serializable, and the slice drops the alpha value.
      const bitmap = await createImageBitmap(await (await fetch(data)).blob())
      const pen = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
      pen.drawImage(bitmap, 0, 0)
      return points.map(({ x, y }) => Array.from(pen.getImageData(x, y, 1, 1).data.slice(0, 3)))
    },
    `data:image/png;base64,${Buffer.from(picture).toString('base64')}`,
    places,
  )

test('the list shows a canvas as it was seen', async () => {
  const { page } = inUse.program
  await page.setViewport({ width: 1800, height: 1000 })
  await openCanvas(page, await layOutCanvas(page, inUse.workplace))
  // What no picture can hold.
  await page.$$eval('.note__text', (texts) => texts.forEach((text) => text.append('\v\ud800')))
  // Takes the first note and the first picture that lie wholly between the board's left and right
  // edges. Points are measured from the board's corner: a card 200 wide that begins at 100 gives x
  // = 200, and y lies 8 + 50 = 58 below its top.
  const places = await page.evaluate(() => {
    const { x, y, right: end } = document.querySelector('.vue-flow')!.getBoundingClientRect()
    return ['.note', '.image-card img'].map((selector) => {
      const { left, top, width } = [...document.querySelectorAll(selector)]
        .map((card) => card.getBoundingClientRect())
        .find(({ left, right }) => left > x && right < end)!
      return { x: left - x + width / 2, y: top - y + 8 + width / 4 }
    })
  })

  const cover = async () => (await readBoards(page))[0]!.cover
  await expect.poll(cover).toBeTruthy()
  const picture = new Uint8Array(await (await fetch(await cover())).arrayBuffer())
  // The cover has half the board's size, so a point at 200 on the board is at 100 in the cover.
  const half = places.map(({ x, y }) => ({ x: x / 2, y: y / 2 }))
  const shown = (await coloursAt(page, picture, half)).flat()
  // On a busy machine a screenshot may lack what isn't drawn yet.
  const difference = async () => {
    const board = await (await page.$('.vue-flow'))!.screenshot()
    const seen = (await coloursAt(page, board, places)).flat()
    // The largest distance among six values, three colours at two places. One wrong part is enough
    // to fail, while the limit of 16 allows for scaling and compression.
    return Math.max(...seen.map((part, index) => Math.abs(part - shown[index]!)))
  }
  await expect.poll(difference).toBeLessThan(16)
})

test('a cover shows all cards, however many are in view', async () => {
  const { page } = inUse.program
  // One note stands at 100 and the other forty lie on top of each other at 400, so two places are
  // enough to tell whether all are drawn.
  const nodes = Array.from({ length: 41 }, (_, index) => ({
    node_type: 'user_note' as const,
    position_x: index === 0 ? 100 : 400,
    position_y: 200,
  }))
  const canvas = await createCanvas(page, inUse.workplace, nodes)
  await openCanvas(page, canvas)
  const coverOf = async () => (await readBoards(page)).find(({ id }) => id === canvas)!.cover
  await expect.poll(coverOf).toBeTruthy()
  const picture = new Uint8Array(await (await fetch(await coverOf())).arrayBuffer())
  const places = await page.evaluate(() => {
    const board = document.querySelector('.vue-flow')!.getBoundingClientRect()
    const notes = [...document.querySelectorAll('.note')].map((note) =>
      note.getBoundingClientRect(),
    )
    // Picks the leftmost note, one further right, and the board's bare corner, each 20 pixels of
    // the cover inwards. A cover that left out the cards at 400 would show the ground there, and
    // the first comparison below would fail.
    const [first] = notes.toSorted((one, other) => one.left - other.left)
    return [first!, notes.find(({ left }) => left > first!.left)!, board].map(({ left, top }) => ({
      x: (left - board.left) / 2 + 20,
      y: (top - board.top) / 2 + 20,
    }))
  })
  const [first, last, ground] = await coloursAt(page, picture, places)
  expect(first).toEqual(last)
  expect(first).not.toEqual(ground)
})

test('a cover waits until the board is no longer scrolled', async () => {
  const { page } = inUse.program
  await openCanvas(page, await layOutCanvas(page, inUse.workplace))
  const taken: string[] = []
  // Counts the captures by the line that the program writes to the console as one starts.
  page.on('console', (line) => line.text().includes('capture start') && taken.push(line.text()))
  await page.hover('.board')
  // Turns the wheel about every 100 ms for six seconds, so the board has no longer rest in which a
  // cover could be taken. Exactly one capture is expected afterwards.
  for (const end = Date.now() + 6_000; Date.now() < end;) {
    await page.mouse.wheel({ deltaY: 1 })
    await wait(100)
  }
  expect(taken).toEqual([])
  await expect.poll(() => taken).toHaveLength(1)
})

test('a drawing without end holds nothing up as a cover is taken', async () => {
  const { page, userData } = inUse.program
  const folder = path.join(userData, 'canvas-assets')
  mkdirSync(folder, { recursive: true })
  const drawings = endlessDrawings('width="60" height="40"').slice(0, 2)
  const nodes = drawings.map(([kind, drawing], index) => {
    writeFileSync(path.join(folder, `${kind}.svg`), drawing)
    const image_url = `app://canvas-asset/${kind}.svg`
    return { node_type: 'image' as const, image_url, position_x: index * 300, position_y: 200 }
  })
  const canvas = await createCanvas(page, inUse.workplace, nodes)
  await openCanvas(page, canvas)
  const coverOf = async () => (await readBoards(page)).find(({ id }) => id === canvas)!.cover
  // That a cover arrives at all is the check: a capture that waited for these drawings to finish
  // would not get this far.
  await expect.poll(coverOf).toBeTruthy()
})
