/*
 * Keeps two endless loops running inside the page, one that stores numbered values and one that
 * works the sandbox, and notes in the test's own process which values were reported as kept. The
 * page logs a line once a store call has succeeded; the console listener turns that line into an
 * entry with its time of arrival. The listener is attached before the loops start, so the first
 * lines are not missed.
 */
import type { Page } from 'puppeteer-core'
import type { chatSession } from '../support/chatSession'

/** What the program said that it has kept, and when. */
export function createWritten() {
  // Entries stand in order of arrival, so a search from the end finds the newest. With entries at
  // 1000 and 1800 and the clock at 2000, an age of 500 asks for one no later than 1500 and gives
  // the first.
  const numbers = new Map<string, Array<{ number: number; at: number }>>()
  return {
    note(name: string, number: number): void {
      const noted = numbers.get(name) ?? []
      noted.push({ number, at: Date.now() })
      numbers.set(name, noted)
    },
    /** The newest number that was kept at least so long ago; 0 when there is none. */
    latest: (name: string, ageMs = 0): number =>
      numbers.get(name)?.findLast(({ at }) => at <= Date.now() - ageMs)?.number ?? 0,
  }
}

export type Written = ReturnType<typeof createWritten>

/** Has the page write everything that the program and its services keep, over and over. */
export async function writeEndlessly(
  page: Page,
  session: ReturnType<typeof chatSession>,
  written = createWritten(),
): Promise<Written> {
  page.on('console', (message) => {
    const [, name, number] = /^kept (\w+) (\d+)$/.exec(message.text()) ?? []
    if (name) written.note(name, Number(number))
  })
  await page.evaluate(async (given) => {
    const { api } = window
    const filler = 'x'.repeat(200_000)
    const keep = async (name: string, number: number, work: () => unknown) => {
      // Only a rejection or a plain false keeps the line from being logged; a call that gives
      // undefined counts as kept.
      const isKept = await Promise.resolve(work()).catch(() => false)
      if (isKept !== false) console.log(`kept ${name} ${number}`)
    }
    const options = { sessionKey: given.sessionKey, slotScope: 'chat' }
    const writeHere = async (): Promise<void> => {
      const number = Date.now()
      await keep('sign', number, () => api.authStoreSet('trial', number))
      await keep('models', number, () => api.saveCustomModels([{ number, filler }]))
      await keep('history', number, () =>
        api.chatCache.saveHistory('trial', { turns: [number, filler] }),
      )
      await keep('tasks', number, () => window.UserStorage!.set('trial', [number]))
      await api.setDebugMode(number % 2 === 0)
      api.setLocale(number % 2 === 0 ? 'en-US' : 'zh-CN')
      // The next round is set up only when this one is through, so rounds never overlap.
      setTimeout(writeHere)
    }
    const writeThere = async (): Promise<void> => {
      await api.sandbox.initSession(given).catch(() => {})
      await api.sandbox.writeFile('/workspace/a.txt', filler, given.sessionKey).catch(() => {})
      await api.sandbox.prompt('write b.txt with hello', options).catch(() => {})
      setTimeout(writeThere, 50)
    }
    // Not awaited, so that the evaluation returns while both loops go on.
    void writeHere()
    void writeThere()
  }, session)
  return written
}
