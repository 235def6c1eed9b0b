/*
 * Drives the chat API from inside the page of a running program and compares what each call
 * returns with the notifications the page hears meanwhile. One session goes through a scripted
 * answer, a question, a cancelled turn and a restart, so every step relies on the turns before it.
 * Notifications gather in an array on the page's window, and the test reads a copy of it through a
 * separate evaluate. The array goes with its page, so listening has to begin again after the
 * relaunch.
 */
import type { Page } from 'puppeteer-core'
import { expect, test } from 'vitest'
import { chatSession } from '../support/chatSession'
import { launchProgram } from '../support/launchProgram'
import { useProgram } from '../support/useProgram'

const own = useProgram()

const TASK = 'task-1'
const params = chatSession(TASK)

/** Collects every notification that the page hears, as short words. */
const listen = (page: Page) =>
  page.evaluate(() => {
    const heard: Array<{ kind: string; text: string; mode: string }> = []
    Object.assign(window, { heard })
    window.api.events.on('sandbox:notification', ({ update, _meta }) => {
      const content = update.content as { text?: string } | undefined
      // A notification without a text shows its stop reason instead, or nothing if it has neither.
      const text = content?.text ?? String(update.stopReason ?? '')
      heard.push({ kind: update.sessionUpdate, text, mode: _meta?.['spindrel-ext']?.mode ?? '' })
    })
  })

const heard = (page: Page) =>
  page.evaluate(
    () =>
      (window as unknown as { heard: Array<{ kind: string; text: string; mode: string }> }).heard,
  )

test('a conversation runs from the page, is answered and cancelled, and comes back after a restart', async () => {
  const { page } = own.program
  await listen(page)
  const session = await page.evaluate((init) => window.api.sandbox.initSession(init), params)
  expect(session).toMatchObject({ shouldRestore: false, historyLost: false })

  const options = { sessionKey: TASK, slotScope: 'chat' }
  const result = await page.evaluate(
    (given) => window.api.sandbox.prompt('/play thinking text:3x4', given),
    options,
  )
  expect(result).toEqual({ stopReason: 'end_turn' })
  // The play text:3x4 arrives as three chunks of four characters, numbered from 0. The user's
  // message has an empty text here, hence the space at the end of the first entry.
  expect((await heard(page)).map(({ kind, text }) => `${kind} ${text}`)).toEqual([
    'user_message_chunk ',
    'agent_thought_chunk 先看看任务的要求，',
    'agent_thought_chunk 再决定需要哪些文件，',
    'agent_thought_chunk 最后给出结果。',
    'agent_message_chunk 0 ··',
    'agent_message_chunk 1 ··',
    'agent_message_chunk 2 ··',
  ])

  const answered = await page.evaluate(async (given) => {
    // The listener stands before the prompt is sent, so the question can not slip by. The turn is
    // awaited last, because it waits for the answer that is given in between.
    const question = new Promise<string>((resolve) =>
      window.api.events.on('sandbox:notification', ({ update }) => {
        if (update.sessionUpdate === '_spindrel-ext/question') resolve(String(update.toolCallId))
      }),
    )
    const turn = window.api.sandbox.prompt('/play question', given)
    const toolCallId = await question
    const answer = await window.api.sandbox.answerQuestion(
      toolCallId,
      { style: 'plain' },
      given.sessionKey,
    )
    return [answer, await turn]
  }, options)
  expect(answered).toEqual([{ ok: true }, { stopReason: 'end_turn' }])
  expect((await heard(page)).at(-1)?.text).toBe('收到：plain')

  const cancelled = await page.evaluate(async (given) => {
    // Cancelling waits for the echo of the user's message, so that it meets a turn that has begun.
    const taken = new Promise((resolve) =>
      window.api.events.on('sandbox:notification', ({ update }) => {
        if (update.sessionUpdate === 'user_message_chunk') resolve(update)
      }),
    )
    const turn = window.api.sandbox.prompt('/play silence', given)
    await taken
    await window.api.sandbox.cancel(given.sessionKey)
    return turn
  }, options)
  expect(cancelled).toEqual({ stopReason: 'cancelled' })

  await own.program.kill()
  own.program = await launchProgram(own.workplace)
  // Has to come before initSession, which brings the past as notifications.
  await listen(own.program.page)
  const restored = await own.program.page.evaluate(
    (init) => window.api.sandbox.initSession(init),
    params,
  )
  expect(restored).toMatchObject({ shouldRestore: true, sessionId: session.sessionId })
  const past = await heard(own.program.page)
  expect(past.every(({ mode }) => mode === 'history')).toBe(true)
  // Three messages were sent, and the cancelled one counts too. The two counts also keep an empty
  // past from passing the check of the modes above.
  expect(past.filter(({ kind }) => kind === 'user_message_chunk')).toHaveLength(3)
  expect(past.filter(({ text }) => text === '收到：plain')).toHaveLength(1)
})
