/*
 * Measures how many notifications a second get from the agent to a listener in the page, whether
 * they arrive whole and in order, and how the host's memory develops. One session serves all ten
 * turns. In each turn the page collects the pieces itself and returns only a verdict and a time,
 * so the pieces do not travel on to the test process.
 */
import { execFileSync } from 'node:child_process'
import { chatSession } from '../support/chatSession'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { signIn } from '../support/signIn'
import { median, row } from './statistics'

const TURNS = 10
const NOTIFICATIONS = 10_000

const megabytesOf = (processId: number) =>
  Number(execFileSync('ps', ['-o', 'rss=', '-p', String(processId)]).toString()) / 1024

/** Answers in many pieces, from the agent through the host to the page's listener. */
export async function benchNotifications(): Promise<void> {
  const workplace = await createWorkplace()
  const { page, processId, kill } = await launchProgram(workplace)
  await signIn(page, workplace)
  await page.evaluate((session) => window.api.sandbox.initSession(session), chatSession('bench'))

  const seconds: number[] = []
  const memory: number[] = []
  let inOrder = 0
  for (let turn = 0; turn < TURNS; turn++) {
    const result = await page.evaluate(async (count) => {
      const heard: number[] = []
      const listener = ({ update }: { update: { content?: unknown; sessionUpdate: string } }) => {
        const { text = '' } = (update.content ?? {}) as { text?: string }
        // Each piece starts with its number; parseInt stops at the first character that is not a
        // digit.
        if (update.sessionUpdate === 'agent_message_chunk') heard.push(Number.parseInt(text))
      }
      // The listener is in place before the prompt is sent, so that the first pieces are heard,
      // and it is removed before the next turn adds its own.
      window.api.events.on('sandbox:notification', listener)
      const started = performance.now()
      const options = { sessionKey: 'bench', slotScope: 'chat' }
      await window.api.sandbox.prompt(`/play text:${count}x20`, options)
      window.api.events.off('sandbox:notification', listener)
      // The length has to be compared as well, since every is also true for an empty list or one
      // cut short.
      const isWhole = heard.length === count && heard.every((value, index) => value === index)
      return { isWhole, seconds: (performance.now() - started) / 1000 }
    }, NOTIFICATIONS)
    if (result.isWhole) inOrder++
    seconds.push(result.seconds)
    memory.push(megabytesOf(processId))
  }
  await kill()
  await workplace.dispose()

  // With a median of 2 seconds, 10,000 notifications make 5000 a second.
  const rate = Math.round(NOTIFICATIONS / median(seconds))
  row('Notifications from agent to page', `${rate} a second`, '')
  row('Turns of 10,000, whole and in order', `${inOrder} of ${TURNS}`, 'all')
  const [first, last] = [memory[4]!, memory.at(-1)!].map((size) => `${size.toFixed(0)} MB`)
  row("The host's memory, fifth and tenth turn", `${first}, ${last}`, 'flat')
}
