import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { useChat } from '../support/chat'
import { useComposer } from '../support/composer'
import type { Said } from './saidMessages'

/** Opens a task by its address. */
export async function openTask(page: Page, taskId: string): Promise<void> {
  // The page may be loading anew.
  await page.waitForSelector('.home, .conversation')
  await page.evaluate((id) => {
    location.hash = `#/chat?sessionId=${encodeURIComponent(id)}`
  }, taskId)
  // The composer of the task before may still be there, and would keep what is typed.
  await page.waitForFunction((id) => localStorage.qf_vue_chat_session_id === id, {}, taskId)
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))))
  await page.waitForSelector('.conversation .app-prompt-input__textarea[contenteditable=true]')
}

/** Says something in a new task or in an earlier one, with a file or without. */
export function createSpeaker(page: Page, file: string) {
  const chat = useChat(() => page)
  async function shownTask(): Promise<string> {
    const named = () => new URLSearchParams(location.hash.split('?')[1]).get('sessionId')
    return (await (await page.waitForFunction(named)).jsonValue())!
  }

  return {
    async say(number: number, earlier?: Said): Promise<Omit<Said, 'fate'>> {
      const [isCloud, hasFile] = [Math.random() < 0.5, Math.random() < 0.5]
      if (earlier?.taskId) await openTask(page, earlier.taskId)
      else {
        await page.locator('nav button').click()
        await page.waitForSelector('.home')
        if (isCloud) await chat.chooseCloud()
      }
      const composer = await useComposer(page)
      if (hasFile) {
        await composer.pick(file)
        await page.waitForSelector('[data-composer-chip]')
      }
      const text = `message ${number}.`
      await chat.say(text)
      // From now on it is sent. A task that is still being opened takes no message yet.
      while (await chat.typed()) {
        await wait(300)
        await page.keyboard.press('Enter')
      }
      const taskId = earlier?.taskId ?? (await shownTask())
      // A program that is killed while it still writes the message down takes it along.
      await page.waitForFunction(
        async (id, words) =>
          [...document.querySelectorAll('[data-turn-id]')].some(({ textContent }) =>
            textContent?.includes(words),
          ) || JSON.stringify(await window.api.chatCache.loadUnsentMessages(id)).includes(words),
        {},
        taskId,
        text,
      )
      const place = earlier ? 'an earlier task' : `a new ${isCloud ? 'cloud' : 'local'} task`
      return { text, taskId, how: `in ${place}${hasFile ? ' with a file' : ''}` }
    },
  }
}
