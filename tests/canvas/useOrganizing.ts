import { useChatProgram } from '../support/useChatProgram'
import { readBoards } from './readBoards'

const BUTTON = '.organize-button:enabled:not([aria-busy])'
/** Leads to a canvas that is ready. */
export const CARD = '.canvas-jump-card:enabled'

/** A program in English, whose user turns conversations into canvases. */
export function useOrganizing() {
  const { inUse, chat, start } = useChatProgram({ env: { LANG: 'en_US.UTF-8' } })
  const page = () => inUse.program.page
  return {
    inUse,
    chat,
    start,
    page,
    boards: () => readBoards(page()),
    async organize(): Promise<void> {
      await page().waitForSelector(BUTTON)
      // Beside an open panel a first click would only close that.
      await page().$eval(BUTTON, (button) => (button as HTMLElement).click())
    },
    toast: (text: string) => page().waitForSelector(`.toast ::-p-text(${text})`),
    async begin(place: 'local' | 'cloud', text: string): Promise<void> {
      await chat.newTask()
      if (place === 'cloud') {
        await page().locator('.home .choice ::-p-text(Local task)').click()
        await page().locator('[role^=menuitem] ::-p-text(Cloud task)').click()
      }
      await chat.say(text)
      await page().waitForSelector('.message-actions')
    },
  }
}
