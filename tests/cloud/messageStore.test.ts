/*
 * Plays scripted prompts to an agent of a started workplace and compares the blocks that the
 * conversation store builds with short expected forms. Each chat joins a store to a session
 * client: notifications flow from the client into the store, while a turn is opened in the store
 * before its prompt goes out and closed with the stop reason that comes back. The workplace and
 * the user serve both tests, but each test takes a conversation of its own.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { createAgentUser } from '../../services/testing/agentClient'
import type { Conversation } from '../../services/testing/agentClient'
import { startWorkplace } from '../../services/testing/workplace'
import { createSessionService } from '../../src/main/services/sandbox/cloud/sessionService'
import { placeOf } from '../../src/main/services/sandbox/orchestrator/sessionPlace'
import { converse } from '../../src/renderer/conversation/store/testing/conversation'

const workplace = await startWorkplace()
let user: Awaited<ReturnType<typeof createAgentUser>>
beforeAll(async () => void (user = await createAgentUser(workplace)))

const clients: Array<ReturnType<typeof createSessionService>> = []
// splice(0) empties the list while handing over its clients, so a client is disconnected after the
// test that opened it and not again after the next.
afterEach(() => Promise.all(clients.splice(0).map((client) => client.disconnect())))

/** A conversation with the agent, led as the page does it. */
async function openChat(conversation: Conversation) {
  const store = converse()
  const client = createSessionService({})
  clients.push(client)
  await client.restoreSession({ ...placeOf(conversation), onNotification: store.hear })
  return {
    ...store,
    client,
    async send(text: string) {
      const turn = store.startTurn(text)
      const { stopReason = 'end_turn' } = await client.prompt(text)
      // The stop reason arrives late, so it may only close the turn that this call began. If that
      // turn is no longer the current one, its earlier ending stays as it is.
      if (store.currentTurn.value === turn) store.endTurn(stopReason, store.getLastEndTurnError())
    },
  }
}

/** What each kind of message becomes. */
const KINDS = {
  'text:3x4': ['completed', 'text 0 ··1 ··2 ··'],
  thinking: ['completed', 'thinking 先看看任务的要求，再决定需要哪些文件，最后给出结果。'],
  plan: ['completed', 'plan'],
  tools: [
    'completed',
    ...Array(3).fill('/workspace/practice/notes.md completed'),
    'glob **/*.md completed',
    '/workspace/practice/notes.md completed',
    'Nested work completed',
    'echo nested completed',
    'https://example.com failed',
  ],
  'widget text:1x2': ['completed', '问卷结果 completed', 'text 0 '],
  refusal: ['error', 'error refusal'],
  error: ['error', 'error error'],
  'notice:prompt_cut': ['completed', 'notice', 'text 没有用到全部内容'],
  'widget trouble:unclear': ['error', '问卷结果 completed', 'error unclear'],
  'text:1x2 error': ['error', 'text 0 ', 'error error'],
  'stop:max_tokens': ['error', 'error max_tokens'],
  'text:1x2 stop:max_tokens': ['completed', 'text 0 '],
}

test('each kind of message becomes its block, live and when the conversation is opened again', async () => {
  const conversation = await user.converse()
  const chat = await openChat(conversation)
  // One prompt at a time, since a turn has to end before the next begins and the turns are
  // compared in the order of KINDS.
  for (const kind of Object.keys(KINDS)) await chat.send(`/play ${kind}`)
  const expected = Object.entries(KINDS).map(([kind, blocks]) => [`/play ${kind}`, ...blocks])
  expect(chat.inShort()).toEqual(expected)
  await chat.client.disconnect()
  // This chat has a new store, so its blocks can only come from what restoreSession hands to the
  // listener.
  expect((await openChat(conversation)).inShort()).toEqual(expected)
})

test('a question is answered, skipped, and left behind by a stopped turn', async () => {
  const chat = await openChat(await user.converse())
  // Throwing makes waitFor try again until the last block of the last turn is a question that
  // already carries a toolCallId.
  const waiting = () =>
    vi.waitFor(() => {
      const block = chat.turns.at(-1)?.blocks.at(-1)
      if (block?.type !== 'ask_user' || !block.toolCallId) throw new Error('no question yet')
      expect(chat.hasWaitingAskUser.value).toBe(true)
      return block
    })
  const answered = chat.send('/play question')
  const first = await waiting()
  // The store knows the question by its block id and the agent by its toolCallId, so each is told
  // separately.
  chat.answerAskUser(first.id, '简约', { style: 'plain' })
  await chat.client.answerQuestion(first.toolCallId!, { style: 'plain' })
  await answered

  const skipped = chat.send('/play question')
  const second = await waiting()
  chat.skipAskUser(second.id)
  await chat.client.cancelQuestion(second.toolCallId!)
  await skipped

  const stopped = chat.send('/play question')
  await waiting()
  // The store ends the turn first, so the reason that the cancelled prompt returns can't replace
  // 'cancelled'.
  chat.endTurn('cancelled')
  await chat.client.cancel()
  await stopped
  expect(chat.inShort()).toEqual([
    ['/play question', 'completed', '想要哪种风格？ answered', 'text 收到：plain'],
    ['/play question', 'completed', '想要哪种风格？ skipped', 'text 好的，先不决定。'],
    ['/play question', 'cancelled', '想要哪种风格？ skipped'],
  ])
})
