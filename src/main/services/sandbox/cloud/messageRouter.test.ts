/*
 * Runs the router with a real client core, question store and replay, and only the session and the
 * listener of notifications are faked. What is told to restoredSession arrives before the replay
 * opens, and what is told later through tell arrives after it.
 */
import { expect, test, vi } from 'vitest'
import { AGENT_METHODS } from '../../../../shared/session'
import type { AgentSession } from './agentClient'
import { createClientCore } from './clientCore'
import { createHistoryReplay } from './historyReplay'
import { createMessageRouter } from './messageRouter'
import { createQuestions } from './questions'

const HISTORY = { 'spindrel-ext': { mode: 'history' } }

type Told = [method: string, params: object, id?: string]

/** A session that was loaded while the agent told this. */
function restoredSession(...told: Told[]) {
  const heard: string[] = []
  const core = createClientCore()
  const onNotification = ({ update }: { update: { sessionUpdate: string } }) =>
    void heard.push(update.sessionUpdate)
  core.info = { sessionId: 's1', onNotification } as unknown as typeof core.info
  // Each answer gets the same good response, so a refusal has to come from the questions
  // themselves.
  core.session = { answerQuestion: async () => new Response('{}') } as unknown as AgentSession
  const questions = createQuestions(core)
  const replay = createHistoryReplay({
    skip: told.length === 0,
    isPrompting: () => core.isPrompting,
    isStreamClosed: () => false,
    deliver: core.deliver,
  })
  const options = { core, questions, replay, onModels: () => {}, onSessionNotBound: () => {} }
  const route = createMessageRouter(options)
  const tell = (...[method, params, id]: Told) =>
    route({ jsonrpc: '2.0', method, params: { sessionId: 's1', ...params }, id })
  // The replay is still shut here: history goes to its buffer, and questions wait in its live
  // list.
  for (const message of told) tell(...message)
  replay.open('s1')
  return { core, heard, questions, tell }
}

test('each turn that the agent ends by itself is told, but not the end of a running prompt', () => {
  const { core, heard, tell } = restoredSession()
  // Without _meta an end goes to acceptLive, which compares no keys, so the equal second one is
  // told too.
  tell(AGENT_METHODS.endTurn, { stopReason: 'end_turn' })
  tell(AGENT_METHODS.endTurn, { stopReason: 'end_turn' })
  core.isPrompting = true
  tell(AGENT_METHODS.endTurn, { stopReason: 'end_turn' })
  expect(heard).toEqual(['__spindrel_session_end_turn', '__spindrel_session_end_turn'])
})

test('a question from before a new connection is answered only when it was asked again', async () => {
  const { questions, tell } = restoredSession()
  tell(AGENT_METHODS.question, { toolCallId: 'old' }, '1')
  tell(AGENT_METHODS.question, { toolCallId: 'waiting' }, '2')
  questions.reset()
  // Asked again under the same toolCallId with a new message id, this one can be answered after
  // the reset, and 'old' can't.
  tell(AGENT_METHODS.question, { toolCallId: 'waiting' }, '3')
  expect((await questions.answerQuestion('old', {})).ok).toBe(false)
  expect((await questions.answerQuestion('waiting', {})).ok).toBe(true)
})

test('a past that breaks off at a question is not ended as long as the agent waits', () => {
  vi.useFakeTimers()
  const past = { update: { sessionUpdate: 'user_message_chunk' }, _meta: HISTORY }
  const { heard } = restoredSession(
    [AGENT_METHODS.update, past],
    [AGENT_METHODS.question, { toolCallId: 'waiting' }, '1'],
  )
  // Opening sets a made end for 3,000 ms later, since the past has one user message and no end.
  // The question is delivered right after and clears that timer, so ten seconds bring nothing
  // more.
  vi.advanceTimersByTime(10_000)
  expect(heard).toEqual(['user_message_chunk', '_spindrel-ext/question'])
  vi.useRealTimers()
})
