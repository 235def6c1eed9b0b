/*
 * Measures how long a page works to show a conversation of 500 turns, and how long its tasks get
 * while the list scrolls. The turns are made in the test process, handed to the page as a handle,
 * and assigned to the stage within the measured call. A run with five turns comes first, and its
 * formulas have to be there before the full list is opened. Scrolling then works on the list that
 * the full run has left on screen.
 */
import type { Page } from 'puppeteer-core'
import type { ChatTurn } from '../../src/renderer/conversation/chatTurn'
import { text, thinking, toolCall, turn } from '../../src/renderer/turnView/testing/turns'
import { openStage } from '../support/openStage'
import { answerOf } from './answer'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const TURNS = 500

/** Short and long answers, with some work before each. */
const conversation = () =>
  Array.from({ length: TURNS }, (_, index) => {
    const steps = [thinking('Let me see.'), toolCall('Read notes.md', { kind: 'read' })]
    // The length goes round with the index: turn 0 asks for 300, turn 4 for 1500, turn 5 for 300
    // again.
    const answer = text(answerOf(300 * (1 + (index % 5))))
    return turn(`Question ${index}`, [...steps, answer], { isHistory: true })
  })

/** The page has the turns before any time is taken. */
async function open(page: Page, turns: ChatTurn[]) {
  const past = await page.evaluateHandle((given) => given, turns)
  return pageTasks(page, () =>
    page.evaluate(async (shown) => {
      window.conversation.turns = shown
      // The frame callback runs before the browser paints, so the timeout after it lets that frame
      // be drawn before the measured call ends.
      await new Promise(requestAnimationFrame)
      await new Promise((resolve) => setTimeout(resolve))
    }, past),
  )
}

/** First as with a wheel, then as with the scroll bar. */
const scroll = (page: Page) =>
  page.evaluate(async () => {
    const list = document.querySelector('.message-list__scroller')!
    // An event made by script scrolls nothing by itself. It only tells listeners of an upward
    // turn; the loop does the moving.
    list.dispatchEvent(new WheelEvent('wheel', { deltaY: -1 }))
    for (const [steps, distance] of [
      [300, 150],
      [60, 3000],
    ] as const)
      for (let step = 0; step < steps; step++) {
        list.scrollTop -= distance
        await new Promise(requestAnimationFrame)
      }
  })

export async function benchConversation(): Promise<void> {
  const { page, close } = await openStage('tests/turnView/stage.ts')
  const turns = conversation()
  // The first answer of all brings what formulas need.
  await open(page, turns.slice(0, 5))
  await page.waitForSelector('mjx-container')
  const opening = await open(page, turns)
  const scrolling = await pageTasks(page, () => scroll(page))
  await close()
  const inMs = (time: number) => `${time.toFixed(0)} ms`
  row(`A conversation of ${TURNS} turns, on screen`, inMs(opening.work), 'at most 1000 ms')
  row('Its longest task as it opens', inMs(opening.longest), 'at most 50 ms')
  row('The same while it scrolls', inMs(scrolling.longest), 'at most 50 ms')
}
