/*
 * Drives the prompt input over puppeteer and reads back what it holds. Ordinary keys go through
 * the page's keyboard, while input method steps go through one CDP session that is opened first
 * and shared by the returned methods.
 */
import type { KeyInput, Page } from 'puppeteer-core'
import { dropFiles } from './dropFiles'
import { pasteInto } from './pasteInto'
import type { Pasted } from './pasteInto'
import { readEditor } from './readEditor'

const AREA = '.app-prompt-input__textarea'

/** What a user does in the composer, and what it then shows. */
export async function useComposer(page: Page) {
  const client = await page.createCDPSession()
  const composition = (text: string) =>
    client.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    })

  return {
    content: () => readEditor(page, AREA),
    focus: () => page.click(AREA),
    paste: (content: Pasted) => pasteInto(page, content, AREA),
    // Control+a holds Control, then a, and lets go in reverse, so the modifier is still down when
    // the letter is pressed. A plus itself cannot be named, since it separates the keys.
    async press(keys: string): Promise<void> {
      const names = keys.split('+') as KeyInput[]
      for (const name of names) await page.keyboard.down(name)
      for (const name of names.toReversed()) await page.keyboard.up(name)
    },
    async clear(): Promise<void> {
      await page.click(AREA)
      // Goes through this, so clear has to be called on the object and not taken out of it.
      await this.press('Control+a')
      await page.keyboard.press('Backspace')
    },
    /** An input method shows what is being spelled before it becomes a word. */
    async spell(...steps: string[]): Promise<void> {
      for (const step of steps) await composition(step)
    },
    /** A key that the input method takes for itself. */
    pressForInputMethod: (key: KeyInput) =>
      client.send('Input.dispatchKeyEvent', {
        type: 'rawKeyDown',
        key,
        code: key,
        windowsVirtualKeyCode: 229,
      }),
    choose: (word: string) => client.send('Input.insertText', { text: word }),
    drop: (...files: string[]) => dropFiles(page, '.app-prompt-input', files),
    async pick(...files: string[]): Promise<void> {
      await (await page.$('.app-prompt-input input[type=file]'))!.uploadFile(...files)
    },
  }
}

export type Composer = Awaited<ReturnType<typeof useComposer>>
