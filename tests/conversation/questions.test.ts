/*
 * Follows a question from the agent through being answered, skipped, stopped or left open. `ask`
 * sends a message and returns while the question still waits, so each test chooses what happens
 * next and then awaits the turn. With the `question` play the turn stays open until the question
 * is dealt with. With `commands` it ends by itself and leaves the question behind.
 */
import { expect, test, vi } from 'vitest'
import { reopen, startConversations } from '../support/conversation'

const { open, workplace } = await startConversations()

/** A task whose agent has asked, with the question. */
async function ask(play = 'question') {
  const chat = open()
  const answered = chat.send(`/play ${play}`)
  const block = await vi.waitFor(() => {
    expect(chat.waitingAskUserBlock.value).toBeDefined()
    return chat.waitingAskUserBlock.value!
  })
  // The promise of the turn travels inside an object. Returned bare, it would be awaited by the
  // async function, and a turn that needs an answer first would never let `ask` return.
  return { chat, answered, block }
}

test('an answer lets the agent go on, and so does a question that is skipped', async () => {
  for (const [answer, question, text] of [
    ['plain', 'question answered: plain', '收到：plain'],
    ['', 'question skipped: 想要哪种风格？', '好的，先不决定。'],
  ]) {
    const { chat, answered, block } = await ask()
    expect(chat.turns[0]!.status).toBe('waiting_user')
    // The empty string of the second row is falsy, so that row takes the path of `handleSkip`.
    if (answer) await chat.handleAnswer(block.id, { style: answer })
    else await chat.handleSkip(block.id)
    await answered
    expect(chat.told()).toEqual([['/play question (completed)', question, `text: ${text}`]])
    expect(chat.outcomes).toEqual(['end_turn'])
  }
})

test('an answer that nobody waits for is sent as a message, which can be stopped', async () => {
  const { chat, answered, block } = await ask('commands')
  await answered
  expect([chat.isPrompting.value, ...chat.outcomes]).toEqual([false, 'waiting_user'])
  // The third argument is the text of the message, which becomes a second turn because the first
  // has already ended.
  const sent = chat.handleAnswer(block.id, {}, '/play slow:60000')
  await vi.waitFor(() => expect(chat.turns[1]?.blocks).toHaveLength(1))
  expect(chat.isPrompting.value).toBe(true)
  await chat.abort()
  await sent
  expect([...chat.turns.map(({ status }) => status), ...chat.outcomes]).toEqual([
    'completed',
    'cancelled',
    'waiting_user',
    'cancelled',
  ])
})

test.each(['an empty answer', 'a skip'])('%s ends the turn that nobody works on', async (what) => {
  const { chat, answered, block } = await ask('commands')
  await answered
  if (what === 'a skip') await chat.handleSkip(block.id)
  else await chat.handleAnswer(block.id, {}, ' ')
  expect(chat.turns).toHaveLength(1)
  expect([chat.turns[0]!.status, chat.outcomes.at(-1)]).toEqual(['completed', 'end_turn'])
})

test('an answer that can not be sent tells why, and the next message skips the question', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { chat, answered, block } = await ask('commands')
  await answered
  workplace.faults().set({ promptNotFound: 1 })
  await chat.handleAnswer(block.id, {}, 'plain')
  expect(chat.turns).toMatchObject([{ status: 'error' }])
  expect(chat.sendError.value).not.toBe('')

  await chat.send('/play commands')
  await chat.send('/play text:1x1')
  // The first turn, which failed, is cut off here. The second was left with an open question, and
  // sending the third is what marks it as skipped.
  expect(chat.told().slice(1)).toEqual([
    ['/play commands (completed)', 'question skipped: Plays a kind of message'],
    ['/play text:1x1 (completed)', 'text: 0 '],
  ])
})

test('a question that is stopped is skipped, and the agent hears the next message', async () => {
  const { chat, answered } = await ask()
  // Both promises are awaited together, because the turn only settles once the abort has ended it.
  await Promise.all([chat.abort(), answered])
  await chat.send('/play text:1x1')
  expect(chat.told()).toEqual([
    ['/play question (cancelled)', 'question skipped: 想要哪种风格？'],
    ['/play text:1x1 (completed)', 'text: 0 '],
  ])
})

test('a question can still be answered after the page was opened anew', async () => {
  const { chat } = await ask()
  const again = await reopen(open, chat)
  const question = again.waitingAskUserBlock.value!
  await again.handleAnswer(question.id, { style: 'plain' })
  // Polled, because the rest of the answer may reach the reopened conversation after
  // `handleAnswer` has resolved.
  await vi.waitFor(() =>
    expect(again.told()).toEqual([
      ['/play question (completed)', 'question answered: plain', 'text: 收到：plain'],
    ]),
  )
  expect(again.isPrompting.value).toBe(false)
})
