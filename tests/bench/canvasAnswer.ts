/*
 * Measures the longest task of the page while a card is dragged over a canvas of 200 cards and a
 * long answer streams in beside it. The run launches the program with a local model service, sends
 * a short warm-up question, and then a second one whose answer is still being written during the
 * drag. The stop control is the signal that ties the steps together: ask returns once it appears,
 * and the drag goes on until it is gone. Both replies have to be set before the first question.
 */
import type { Page, Point } from 'puppeteer-core'
import { bringModels } from '../support/bringModels'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { startModelService } from '../support/modelService'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { answerOf } from './answer'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const CARDS = 200
const KILOBYTES = 100
const CHAT = '.canvas-chat'

async function ask(page: Page, text: string): Promise<void> {
  await page.type(`${CHAT} [contenteditable=true]`, text)
  // Enter waits for a send control that is enabled and is not a stop control, so no question goes
  // out while an earlier answer still runs.
  await page.waitForSelector(`${CHAT} .send-control:enabled:not(.is-stop)`)
  await page.keyboard.press('Enter')
  await page.waitForSelector(`${CHAT} .is-stop`)
}

async function takeCard(page: Page): Promise<Point> {
  const { x, y } = (await (await page.$('.vue-flow__node-note'))!.boundingBox())!
  // The mouse button stays down when this returns; dragWhileAnswered releases it.
  await page.mouse.move(x + 20, y + 5)
  await page.mouse.down()
  return { x: x + 20, y: y + 5 }
}

/** Round and round, until the agent has said all. */
async function dragWhileAnswered(page: Page, { x, y }: Point): Promise<void> {
  // The path is a circle of radius 150 px whose centre lies 150 px below the grip. At angle 0 the
  // point is (x, y) itself, so the drag starts without a jump; a quarter turn later it is (x +
  // 150, y + 150).
  for (let angle = 0; await page.$(`${CHAT} .is-stop`); angle += 0.05)
    await page.mouse.move(x + 150 * Math.sin(angle), y + 150 - 150 * Math.cos(angle))
  await page.mouse.up()
}

/** The board stays at hand while the agent beside it writes. */
export async function benchCanvasAnswer(): Promise<void> {
  const place = await createWorkplace()
  const service = await startModelService()
  const options = { takesLocalModels: true, networkEnabled: false }
  const { page, kill } = await launchProgram(place, options)
  await page.setViewport({ width: 1440, height: 900 })
  await enterApplication(page, place)
  await bringModels(page, service)
  await openCanvas(page, await layOutCanvas(page, place, { cards: CARDS }))

  // The first answer of all brings what formulas and code need.
  service.replies = [answerOf(5000), answerOf(KILOBYTES * 1000)].map((text) => ({
    text,
    pauseMs: 1,
  }))
  await ask(page, 'a')
  await page.waitForSelector(`${CHAT} .is-stop`, { hidden: true })
  await ask(page, 'b')
  const start = await takeCard(page)
  const { longest } = await pageTasks(page, () => dragWhileAnswered(page, start))
  await kill()
  service.close()
  await place.dispose()
  const name = `Dragging a card beside an answer of ${KILOBYTES} KB`
  row(name, `longest task ${longest.toFixed(0)} ms`, 'at most 50 ms')
}
