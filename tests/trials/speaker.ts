import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { useChat } from '../support/chat'
import { useComposer } from '../support/composer'
import { STOPPABLE, stopAnswer } from './doings'
import { pick } from './pick'
import type { Said } from './saidMessages'

const COMPOSER = '.conversation .app-prompt-input__textarea'
const PATIENCE_MS = 60_000

export const SOME_PAGE = '.home, .conversation, .events, .canvas-editor'

/** Opens a task by its address. */
export async function openTask(page: Page, taskId: string): Promise<void> {
  // The page may be loading anew.
  await page.waitForSelector(SOME_PAGE)
  await page.evaluate((id) => {
    location.hash = `#/chat?sessionId=${encodeURIComponent(id)}`
  }, taskId)
  // The composer of the task before may still be there, and would keep what is typed.
  await page.waitForFunction((id) => localStorage.qf_vue_chat_session_id === id, {}, taskId)
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))))
  await page.waitForSelector(`${COMPOSER}[contenteditable=true]`)
}

/** The id of the task that is open. */
export async function shownTask(page: Page): Promise<string> {
  const named = () => new URLSearchParams(location.hash.split('?')[1]).get('sessionId')
  return (await (await page.waitForFunction(named)).jsonValue())!
}

export type Spoken = Omit<Said, 'fate'>

const PLACES = ['local', 'cloud'] as const
type Place = (typeof PLACES)[number]

/** All but the first say two things. */
const MANNERS = ['once', 'once', 'twice', 'after a stop', 'beside another task']

/** Says something in a new task or in an earlier one, with a file or without. */
export function createSpeaker(page: Page, files: string[]) {
  const chat = useChat(() => page)
  /** Answers once it counts as said: a program that is killed before it is written down takes it along. */
  async function send(text: string, taskId?: string): Promise<string> {
    await chat.say(text)
    const until = Date.now() + PATIENCE_MS
    // A task that is still being opened takes no message yet, nor one whose agent is away.
    while (await chat.typed()) {
      if (Date.now() > until) throw new Error('The composer keeps the message')
      await wait(300)
      await page.$$eval('.restore-banner button', ([retry]) => retry?.click())
      await page.focus('.app-prompt-input__textarea')
      await page.keyboard.press('Enter')
    }
    const id = taskId ?? (await shownTask(page))
    await page.waitForFunction(
      async (task, words) =>
        [...document.querySelectorAll('[data-turn-id]')].some(({ textContent }) =>
          textContent?.includes(words),
        ) || JSON.stringify(await window.api.chatCache.loadUnsentMessages(task)).includes(words),
      {},
      id,
      text,
    )
    return id
  }

  async function begin(place: Place): Promise<void> {
    // The page may be loading anew.
    await page.locator('nav button').click()
    await page.waitForSelector('.home')
    if (place === 'cloud') await chat.chooseCloud()
  }

  /** There is nothing to stop when the message could not be sent, or is back where it was written. */
  async function stop(text: string): Promise<void> {
    await page.waitForFunction(
      (stoppable, composer, words) =>
        document.querySelector(stoppable) ||
        document.querySelector(composer)?.textContent?.includes(words) ||
        [...document.querySelectorAll('[data-turn-id]')].some(
          (turn) => turn.textContent?.includes(words) && turn.querySelector('.error-block'),
        ),
      {},
      STOPPABLE,
      COMPOSER,
      text,
    )
    await stopAnswer(page)
  }

  return {
    async say(number: number, earlier?: Said): Promise<Spoken[]> {
      const place = pick(PLACES)
      if (earlier) await openTask(page, earlier.taskId)
      else await begin(place)
      const file = pick([undefined, ...files])
      if (file) {
        await (await useComposer(page)).pick(file)
        await page.waitForSelector('[data-composer-chip]')
      }
      const manner = pick(MANNERS)
      const where = earlier ? 'an earlier task' : `a new ${place} task`
      const how = `in ${where}${file ? ' with a file' : ''}, ${manner}`
      const [text, second] = [`message:${number}.`, `message:${number}b.`]
      const made = pick([undefined, `made-${number}.md`])
      const work = manner === 'after a stop' ? 'slow:60000' : made && `script:${made}`
      const taskId = await send(work ? `/play ${work} ${text}` : text, earlier?.taskId)
      const spoken = [{ text, taskId, how, file: made }]
      if (manner === 'once') return spoken
      if (manner === 'after a stop') await stop(text)
      const isElsewhere = manner === 'beside another task'
      if (isElsewhere) await begin(place === 'cloud' ? 'local' : 'cloud')
      const secondId = await send(second, isElsewhere ? undefined : taskId)
      return [...spoken, { text: second, taskId: secondId, how: `second ${how}` }]
    },
  }
}
