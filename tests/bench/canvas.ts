/*
 * Measures a canvas of 1000 cards in the running program: the time to its first view, then the
 * longest task while panning, zooming, dragging and taking a cover. The steps build on each other,
 * as dragging and removing need the cards selected before. Afterwards it opens a series of further
 * canvases in the same page and compares the memory in use.
 */
import type { Page } from 'puppeteer-core'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { dataOf } from './heapOf'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const CARDS = 1000
const SELECTED = 200
const CANVASES = 20
const ms = (time: number) => `${time.toFixed(0)} ms`

/** Turns the wheel over the board, once in each frame. */
const turnWheel = (page: Page, turn: WheelEventInit) =>
  page.evaluate(async (given) => {
    const pane = document.querySelector('.vue-flow__pane')!
    const { x, y, width, height } = pane.getBoundingClientRect()
    const middle = { clientX: x + width / 2, clientY: y + height / 2 }
    for (let step = 0; step < 60; step++) {
      const options = { bubbles: true, cancelable: true, ...middle, ...given }
      pane.dispatchEvent(new WheelEvent('wheel', options))
      await new Promise(requestAnimationFrame)
    }
  }, turn)

/** Adds cards in view to the selection, one click after another. */
async function selectMany(page: Page): Promise<void> {
  await page.keyboard.down('Shift')
  await page.$$eval(
    '.vue-flow__node',
    (nodes, count) => {
      const view = document.querySelector('.canvas-editor__board')!.getBoundingClientRect()
      // Cards must lie fully on the board, and 80 pixels clear of its left and top edges. The
      // count is an upper limit on those that pass.
      const isInView = (node: Element) => {
        const { left, right, top, bottom } = node.getBoundingClientRect()
        return (
          left > view.left + 80 && right < view.right && top > view.top + 80 && bottom < view.bottom
        )
      }
      for (const node of nodes.filter(isInView).slice(0, count)) (node as HTMLElement).click()
    },
    SELECTED,
  )
  await page.keyboard.up('Shift')
}

async function dragSelected(page: Page): Promise<void> {
  // Grabs the card one pixel inside its corner and moves it by 99 and 59 pixels in 40 steps.
  const { x, y } = (await (await page.$('.vue-flow__node.selected'))!.boundingBox())!
  await page.mouse.move(x + 1, y + 1)
  await page.mouse.down()
  await page.mouse.move(x + 100, y + 60, { steps: 40 })
  await page.mouse.up()
}

/** A new cover follows half a minute after cards came or went. */
async function removeCard(page: Page): Promise<void> {
  // Taken before Escape, since the selector finds a card only while it is selected. The click then
  // selects this one alone for Backspace.
  const card = (await page.$('.vue-flow__node.selected'))!
  await page.keyboard.press('Escape')
  await card.evaluate((one) => (one as HTMLElement).click())
  await card.dispose()
  await page.keyboard.press('Backspace')
}

async function nextCover(page: Page): Promise<void> {
  // Only a line logged after this call counts, so it has to start before the capture does.
  await new Promise<void>((resolve) =>
    page.on('console', (line) => line.text().includes('capture start') && resolve()),
  )
  // Keeps the measurement running while the capture does its work.
  await new Promise((resolve) => setTimeout(resolve, 3000))
}

/** A board as large as organising a long conversation makes it. */
export async function benchCanvas(): Promise<void> {
  const place = await createWorkplace()
  const { page, kill } = await launchProgram(place, { networkEnabled: false })
  await page.setViewport({ width: 1440, height: 900 })
  await enterApplication(page, place)
  const large = await layOutCanvas(page, place, { cards: CARDS })
  const name = `Canvas of ${CARDS} cards`
  const measure = async (what: string, act: () => Promise<unknown>, aim: string) =>
    row(`${name}, longest task ${what}`, ms((await pageTasks(page, act)).longest), aim)

  // The clock stops when `openCanvas` returns; the wait for all the cards below isn't part of it.
  const start = performance.now()
  await openCanvas(page, large)
  row(`${name}, first view`, ms(performance.now() - start), 'at most 1000 ms')
  await page.waitForFunction(
    (count) => document.querySelectorAll('.vue-flow__node').length >= count,
    {},
    CARDS,
  )
  await page.locator('.canvas-chat header > button').click()
  await measure('panning', () => turnWheel(page, { deltaX: 40, deltaY: 10 }), 'at most 50 ms')
  await measure('zooming', () => turnWheel(page, { deltaY: 8, ctrlKey: true }), 'at most 50 ms')
  await selectMany(page)
  await measure(`dragging ${SELECTED}`, () => dragSelected(page), 'at most 50 ms')
  await removeCard(page)
  await measure('taking its cover', () => nextCover(page), 'at most 250 ms')

  const heaps: number[] = []
  for (let count = 0; count < CANVASES; count++) {
    await openCanvas(page, await layOutCanvas(page, place))
    heaps.push(await dataOf(page))
  }
  // Index 1 is the reading after the second canvas, which leaves out what the first ones load
  // once. The difference spans 18 canvases: 0.5 MB kept by each would show as 9.0 MB.
  const grown = heaps.at(-1)! - heaps[1]!
  row(
    `Data in memory after ${CANVASES} canvases`,
    `${grown.toFixed(1)} MB more than after 2`,
    'about 0',
  )
  await kill()
  await place.dispose()
}
