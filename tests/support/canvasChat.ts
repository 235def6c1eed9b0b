import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import { readEditor } from './readEditor'

const EDITOR = '.learning-input__editor'

/** What a user does and sees in the conversation beside a canvas. */
export const useCanvasChat = (page: () => Page) => ({
  editor: EDITOR,
  /** Writes a message and sends it as soon as that can be done. */
  async say(text: string): Promise<void> {
    await page().locator(`${EDITOR}:not([contenteditable=false])`).click()
    // Behind what stands there already, and not where the click met it.
    await page().keyboard.down('Control')
    await page().keyboard.press('End')
    await page().keyboard.up('Control')
    await page().keyboard.type(text)
    await page().waitForSelector('.send-control:enabled:not(.is-stop)')
    await page().keyboard.press('Enter')
  },
  /** What still stands in the composer, which takes a second press within a moment for a slip. */
  async sendAgain(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, 250))
    await page().locator('.canvas-chat .send-control:enabled').click()
  },
  /** Before the first message, which else is answered on this machine. */
  async chooseCloud(): Promise<void> {
    await page().locator('.chat-workspace__choices .choice').click()
    await page().locator('[role^=menuitem] ::-p-xpath(.//*[text()="cloud"])').click()
  },
  async askFor(card: string): Promise<void> {
    await page().locator(`.chat-workspace__choices button ::-p-text(${card})`).click()
  },
  async invite(expert: string): Promise<void> {
    await page().locator('.expert-bar [aria-expanded]').click()
    await page().locator(`.expert-bar li ::-p-text(${expert})`).click()
  },
  stop: () => page().locator('.send-control.is-stop').click(),
  /** What the turns on screen say, oldest first. */
  turns: () =>
    page().$$eval('.chat-workspace [data-turn-id]', (turns) =>
      turns.map((turn) => turn.textContent ?? ''),
    ),
  async shows(...turns: (string | RegExp)[]): Promise<void> {
    const expected = turns.map((text) => expect.stringMatching(text))
    await expect.poll(() => this.turns()).toEqual(expected)
  },
  /** Whoever leaves earlier is asked whether they want to. */
  async hasAnswered(): Promise<void> {
    await page().waitForSelector('.canvas-chat .send-control:not(.is-stop)')
  },
  /** What waits in the composer. */
  chips: () =>
    page().$$eval(`${EDITOR} .qf-chip .composer-chip__name`, (names) =>
      names.map((name) => name.textContent),
    ),
  typed: () => readEditor(page(), EDITOR),
})
