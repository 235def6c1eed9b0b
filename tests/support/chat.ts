import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'

const AREA = '.app-prompt-input__textarea'

/** What a user does and sees on the way from the home page through conversations. */
export const useChat = (page: () => Page) => ({
  /** Writes a message, wherever the user is, and sends it as soon as that can be done. */
  async say(text: string): Promise<void> {
    await page().waitForSelector(`${AREA}[contenteditable=true]`)
    await page().type(AREA, text)
    await page().waitForSelector('.app-prompt-input__send:enabled:not([class*="--stop"])')
    await page().keyboard.press('Enter')
  },
  async newTask(): Promise<void> {
    await page().click('nav button')
    await page().waitForSelector('.home')
  },
  /** Before the first message of a task, which else is answered on this machine. */
  async chooseCloud(): Promise<void> {
    await page().locator('.home .choice ::-p-text(本地任务)').click()
    await page().locator('[role^=menuitem] ::-p-text(云端任务)').click()
  },
  async chooseModel(name: string): Promise<void> {
    await page().locator('.choice[aria-label^="选择模型"]').click()
    await page().locator(`[role^=menuitem] ::-p-text(${name})`).click()
  },
  async openTask(title: string): Promise<void> {
    await page().locator(`.task ::-p-text(${title})`).click()
  },
  async stop(): Promise<void> {
    await page().locator('.app-prompt-input__send--stop:enabled').click()
  },
  /** What the turns on screen say, oldest first. */
  turns: () =>
    page().$$eval('[data-turn-id]', (turns) => turns.map((turn) => turn.textContent ?? '')),
  typed: () => page().$eval(AREA, (area) => area.textContent),
  async shows(...turns: (string | RegExp)[]): Promise<void> {
    const expected = turns.map((text) => expect.stringMatching(text))
    await expect.poll(() => this.turns()).toEqual(expected)
  },
})

export type Chat = ReturnType<typeof useChat>
