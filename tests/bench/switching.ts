import type { Page } from 'puppeteer-core'
import { chatSession } from '../support/chatSession'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { heapOf } from './heapOf'
import { row } from './statistics'

const CONVERSATIONS = 30
const TURNS = 20

/** Conversations that their agent remembers. */
const hold = (page: Page) =>
  page.evaluate(
    async (session, count, turns) => {
      for (let index = 0; index < count; index++) {
        const sessionKey = `t${index}`
        await window.api.sandbox.initSession({ ...session, sessionKey })
        for (let turn = 0; turn < turns; turn++)
          await window.api.sandbox.prompt('/play text:50x40', { sessionKey, slotScope: 'chat' })
      }
    },
    chatSession(''),
    CONVERSATIONS,
    TURNS,
  )

/** One after the other, each until it is there. */
async function visitAll(page: Page): Promise<void> {
  const goTo = (hash: string, wanted: string) =>
    page.evaluate(
      async (address, selector) => {
        const find = () => document.querySelector(selector)
        const before = find()
        location.hash = address
        while (!find() || find() === before) await new Promise(requestAnimationFrame)
        await new Promise((resolve) => setTimeout(resolve, 100))
      },
      hash,
      wanted,
    )
  for (let index = 0; index < CONVERSATIONS; index++)
    await goTo(`#/chat?sessionId=t${index}`, '[data-turn-id]')
  await goTo('#/', '.home')
}

/** Who looks through old conversations again and again needs no more memory for it. */
export async function benchSwitching(): Promise<void> {
  const place = await createWorkplace()
  const { page, kill } = await launchProgram(place, { networkEnabled: false })
  await enterApplication(page, place)
  await hold(page)
  const heaps: number[] = []
  for (let round = 0; round < 3; round++) {
    await visitAll(page)
    heaps.push(await heapOf(page))
  }
  await kill()
  await place.dispose()
  const grown = heaps[2]! - heaps[1]!
  const value = `${grown.toFixed(1)} MB more than the second`
  row(`Memory after ${CONVERSATIONS} conversations, third round`, value, 'about 0')
}
