/*
 * Says one more thing in the task of an account, then organizes that task into a canvas twice:
 * first with a random trouble in the way, then with none. Afterwards the boards are read and
 * compared with everything the account has said so far. The second try has to make up for whatever
 * the first left undone or half done, without doing anything twice.
 */
import type { Page } from 'puppeteer-core'
import type { Faults } from '../../services/faults'
import { readBoards } from '../canvas/readBoards'
import { useChat } from '../support/chat'
import { pick } from './pick'
import { openTask, shownTask } from './speaker'
import { stopAnswer } from './doings'

/**
 * Matches only while the button is enabled and not busy, so waiting for it also waits for a
 * running organization to end.
 */
const BUTTON = '.organize-button:enabled:not([aria-busy=true])'
const CANVASES = '/zobrin/canvas/v1'
/** What is in the way of the first try. */
const TROUBLES: Record<string, Faults> = {
  none: {},
  'canvases away': { status: { path: CANVASES, status: 503, times: 1_000 } },
  'no new cards': { status: { path: `${CANVASES}/node`, status: 503, times: 1 } },
  'no new lines': { status: { path: `${CANVASES}/edge`, status: 503, times: 1 } },
  'something else in the place of canvases': {
    status: { path: CANVASES, status: 404, times: 1_000 },
  },
  ...Object.fromEntries(
    ['project/create', 'node', 'edge'].map((request) => [
      `a lost answer of ${request}`,
      {
        status: { path: `${CANVASES}/${request}`, status: 502, times: 1, isCarriedOut: true },
      },
    ]),
  ),
  'a stop': {},
}

interface Conversation {
  taskId: string
  said: string[]
}

/** Turns what is said in one task for each account into a canvas, against all odds. */
export function createOrganizer(setFaults: (faults: Faults) => Promise<unknown>) {
  // Lives as long as the organizer, so later calls for an account add to the same task and its
  // earlier texts are checked again.
  const conversations = new Map<string, Conversation>()

  async function say(page: Page, account: string, number: number): Promise<Conversation> {
    const chat = useChat(() => page)
    await page.evaluate(() => void (location.hash = '/'))
    await page.waitForSelector('.home')
    const known = conversations.get(account)
    if (known) await openTask(page, known.taskId)
    else {
      await chat.newTask()
      if (Math.random() < 0.5) await chat.chooseCloud()
    }
    // The x closes the number: "Visitor 1x" is not found in "Visitor 11x", as "Visitor 1" would
    // be.
    const text = `Visitor ${number}x was here.`
    await chat.say(text)
    await page.waitForSelector(`[data-turn-id] ::-p-text(Visitor ${number}x)`)
    const conversation = known ?? { taskId: await shownTask(page), said: [] }
    conversation.said.push(text)
    conversations.set(account, conversation)
    return conversation
  }

  async function organize(page: Page): Promise<void> {
    await page.waitForSelector(BUTTON)
    // Beside an open panel a first click would only close that.
    await page.$eval(BUTTON, (button) => (button as HTMLElement).click())
  }

  /** Answers what was in the way, and what is wrong with the canvas that has come of it all the same. */
  return async (page: Page, account: string, number: number): Promise<[string, string[]]> => {
    const { said } = await say(page, account, number)
    await page.waitForSelector(BUTTON)
    // Counted before the trouble begins, so that a canvas left by the first try counts as new.
    const before = await readBoards(page)
    const trouble = pick(Object.keys(TROUBLES))
    await setFaults(TROUBLES[trouble]!)
    await organize(page)
    if (trouble === 'a stop') await stopAnswer(page)
    await page.waitForSelector(BUTTON)
    await setFaults({})
    await organize(page)
    await page.waitForSelector(BUTTON)
    const boards = await readBoards(page)
    const texts = boards.flatMap((board) => board.texts)
    const found = said.flatMap((text) => {
      // Exactly one is right: 0 means the text never reached a canvas, 2 that both tries put it
      // there.
      const count = texts.filter((one) => one.includes(text)).length
      return count === 1 ? [] : [`"${text}" lies ${count} times on canvases`]
    })
    const added = boards.length - before.length
    // Only the first message of a task may bring a canvas, so one more board is fine when one
    // thing was said, and a problem when three were.
    if (added > Number(said.length === 1)) found.push(`${added} new canvases`)
    return [trouble, found]
  }
}
