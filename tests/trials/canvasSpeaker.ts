/*
 * Opens the chat beside a canvas and hands back a function that says one numbered message there.
 * What it answers lists the texts with the key of the conversation, so that a later check can look
 * for them. Saying goes through two waits: the composer must be usable before, and the message
 * must be shown or stored as unsent after. Place, file and manner are picked by chance and told in
 * `how`.
 */
import type { Page } from 'puppeteer-core'
import { useCanvasChat } from '../support/canvasChat'
import type { Machine } from '../support/launchProgram'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { stopAnswer, STOPPABLE } from './doings'
import { pick } from './pick'
import type { Said } from './saidMessages'
import { SOME_PAGE } from './speaker'
import type { Spoken } from './speaker'

const PLACES = ['local', 'cloud'] as const
const MANNERS = ['once', 'after a stop'] as const

/** By which the conversation beside a canvas is known. */
export const keyOfCanvas = (canvasId: number) => `canvas-${canvasId}`
/**
 * "canvas-12" gives 12; a key of any other form gives 0.
 */
export const canvasOf = (key: string) => Number(/^canvas-(\d+)$/.exec(key)?.[1] ?? 0)

/** Opens a new canvas or an earlier one, which takes services that work, and answers what speaks there. */
export async function openForTalk(page: Page, machine: Machine, files: string[], earlier?: Said) {
  const chat = useCanvasChat(() => page)
  // An earlier canvas is found again by the key under which its message was noted.
  const canvasId = earlier ? canvasOf(earlier.taskId) : await layOutCanvas(page, machine)
  const key = keyOfCanvas(canvasId)
  const place = pick(PLACES)
  // An address that is entered earlier is lost.
  await page.waitForSelector(SOME_PAGE)
  await openCanvas(page, canvasId)
  await page.waitForSelector('.chat-workspace__choices .choice')
  // An earlier conversation has its place already, so the picked one counts for a new canvas only.
  if (!earlier && place === 'cloud') await chat.chooseCloud()

  /** A session that could not start leaves the composer locked. */
  async function awake(): Promise<void> {
    // Looks twice a second and presses the plain button of an error block whenever there is one,
    // until an answer can be stopped or the composer can be written in.
    await page.waitForFunction(
      (stoppable, composer) => {
        document
          .querySelector<HTMLElement>('.chat-workspace__input .error-block .ui-button--plain')
          ?.click()
        return document.querySelector(stoppable) || document.querySelector(composer)
      },
      { polling: 500 },
      STOPPABLE,
      `${chat.editor}[contenteditable=true]`,
    )
  }

  /** Answers once it counts as said. */
  async function send(text: string): Promise<void> {
    await awake()
    await chat.say(text)
    // Either the words are in a turn on the page, or they are among the unsent messages stored
    // under this key. Both count, as the message may still wait for its turn.
    await page.waitForFunction(
      async (own, words) =>
        [...document.querySelectorAll('[data-turn-id]')].some(({ textContent }) =>
          textContent?.includes(words),
        ) || JSON.stringify(await window.api.chatCache.loadUnsentMessages(own)).includes(words),
      {},
      key,
      text,
    )
  }

  return async function say(number: number): Promise<Spoken[]> {
    // No file is one of the choices: with two files, one message in three goes without.
    const file = pick([undefined, ...files])
    await awake()
    if (file) {
      await (await page.$('.canvas-chat > input[type=file]'))!.uploadFile(file)
      // The chip shows that the composer has the file; sent earlier, the message could go without
      // it.
      await page.waitForSelector('.learning-input [data-composer-chip]')
    }
    const manner = pick(MANNERS)
    const where = earlier ? 'an earlier canvas' : `a new canvas (${place})`
    const how = `beside ${where}${file ? ' with a file' : ''}, ${manner}`
    // The closing dot keeps "message:1." from being found within "message:12.", as texts are
    // looked for by inclusion.
    const [text, second] = [`message:${number}.`, `message:${number}b.`]
    const spoken = [{ text, taskId: key, how }]
    // A slow answer is asked for so that there is still something to stop. Only the message itself
    // is noted in `spoken`, without the command before it.
    await send(manner === 'once' ? text : `/play slow:60000 ${text}`)
    if (manner === 'once') return spoken
    await awake()
    await stopAnswer(page)
    await send(second)
    return [...spoken, { text: second, taskId: key, how: `second ${how}` }]
  }
}
