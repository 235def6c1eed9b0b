/*
 * Drives the store of open requests through its public methods, with a mocked `send` that records
 * what goes back to the agent. `open` builds a store that is ready and already holds one request,
 * so most tests begin with something pending; the last one begins empty, to let the answer come
 * first. Items go in through `handleItem`, and the effect is read from `openIn`, from the calls of
 * `send` or from `onWithdrawn`.
 */
import { expect, test, vi } from 'vitest'
import type { AskedQuestion, InteractionItem } from '../../../../shared/localRuntime'
import { createZuvInteractions } from './zuvInteractions'

const asks = (
  eventId: string,
  event: 'approval/request' | 'user-questions/request',
  request: object,
) => ({ type: 'waterfall', event, eventId, agentId: 'session', request }) as InteractionItem

const approval = asks('a', 'approval/request', {
  callId: 'call',
  toolName: 'bash',
  reason: 'run',
  displayReason: { zh: '运行', en: 'run' },
})
const question = (...questions: object[]) => asks('q', 'user-questions/request', { questions })

function open(item: InteractionItem) {
  const send = vi.fn(async (..._answer: unknown[]) => {})
  const onWithdrawn = vi.fn()
  const interactions = createZuvInteractions({ send, onAsked: () => {}, onWithdrawn })
  // Answering throws while no client id is known, so the ready item has to come before any answer.
  interactions.handleItem({ type: 'ready', clientId: 'me' })
  interactions.handleItem(item)
  // A function and not a list, so that each call reads what is open at that moment.
  const kinds = () => interactions.openIn('session').map(({ kind }) => kind)
  return { ...interactions, send, onWithdrawn, kinds }
}

test('an answer that does not arrive leaves the request open, unless it was withdrawn', async () => {
  const { answerApproval, handleItem, send, kinds, onWithdrawn } = open(approval)
  // Only the first send fails, and the rejection has to reach the caller as well as leave the
  // request open.
  send.mockRejectedValueOnce(new Error('away'))
  await expect(answerApproval('a', true)).rejects.toThrow('away')
  expect(kinds()).toEqual(['approval'])

  // The cancel comes while the send is under way, so the request is already gone when the send
  // fails and the failure must not bring it back.
  send.mockImplementationOnce(async () => {
    handleItem({ type: 'cancel', eventId: 'a' })
    throw new Error('away')
  })
  await expect(answerApproval('a', true)).rejects.toThrow('away')
  expect(kinds()).toEqual([])
  expect(onWithdrawn.mock.calls).toMatchObject([[{ sessionId: 'session' }]])
  // Nothing is pending under `a` by now, so this resolves without a third send.
  await answerApproval('a', true)
  expect(send).toHaveBeenCalledTimes(2)
})

test.each([
  [{ displayReason: { en: 'run' } }, 'run'],
  [{ displayReason: '运行' }, '运行'],
  [{ reason: 'why' }, 'why'],
  [{}, ''],
])('an approval that is explained by %j tells what it can', (request, reason) => {
  // No row gives both languages, so the expected reason is the same whatever the host's locale is.
  const { openIn } = open(asks('a', 'approval/request', { callId: 'call', ...request }))
  expect(openIn('session')).toMatchObject([{ request: { reason } }])
})

const PLAN = {
  id: 'p',
  question: 'Go?',
  detail: '# Plan',
  options: [{ label: 'Yes', approve: true }],
}
// Each row changes `PLAN` in one respect, as its fields are spread over it. The plan has one
// option, so two more make three, which is over the limit of two.
test.each<[string, Partial<AskedQuestion>, string]>([
  ['a plan with an answer that approves it', {}, 'planReview'],
  [
    'an answer that approves by its intent',
    { options: [{ label: 'Yes', intent: { kind: 'approve' } }, { label: 'No' }] },
    'planReview',
  ],
  ['several answers at once', { multiSelect: true }, 'userQuestion'],
  ['no plan', { detail: ' ' }, 'userQuestion'],
  ['no answer that approves', { options: [{ label: 'Yes' }] }, 'userQuestion'],
  [
    'too many answers',
    { options: [...PLAN.options, { label: 'a' }, { label: 'b' }] },
    'userQuestion',
  ],
])('a question with %s is a %s', (_, changes, kind) => {
  expect(open(question({ ...PLAN, ...changes })).kinds()).toEqual([kind])
})

test('a plan is approved with its own answer, or sent back', async () => {
  const { answerApproval, handleItem, send } = open(question(PLAN))
  await answerApproval('q', true)
  const approved = { kind: 'result', value: { answers: [{ id: 'p', selected: ['Yes'] }] } }
  // The same event id can be asked again because the first answer removed it from what is pending;
  // a repeat of an open request would be ignored.
  handleItem(question(PLAN))
  await answerApproval('q', false)
  expect(send.mock.calls).toEqual([
    ['me', 'q', approved],
    [
      'me',
      'q',
      { kind: 'rejected', error: { code: 'ASK_CANCELLED', message: '用户选择调整计划' } },
    ],
  ])
})

test('every question gets an answer, in order, by its id or its place', async () => {
  const { answerUserQuestion, send } = open(
    question({ id: 'style', question: '' }, { question: '' }, { question: '' }),
  )
  // Key 2 is a place and `style` an id. The question at place 1 has neither an id nor an answer,
  // so it gets the id `1` and an empty selection.
  await answerUserQuestion('q', { 2: ['b', 'c'], style: ['a'] })
  const answers = [
    { id: 'style', selected: ['a'] },
    { id: '1', selected: [] },
    { id: '2', selected: ['b', 'c'] },
  ]
  expect(send).toHaveBeenCalledWith('me', 'q', { kind: 'result', value: { answers } })
})

test('an answer that is quicker than its question is given as soon as the agent asks', async () => {
  const onAsked = vi.fn()
  const send = vi.fn(async () => {})
  const { handleItem, answerUserQuestion } = createZuvInteractions({
    send,
    onAsked,
    onWithdrawn: () => {},
  })
  handleItem({ type: 'ready', clientId: 'me' })
  // No request `q` exists yet, so the answer is only kept and `send` isn't called here.
  await answerUserQuestion('q', { style: ['a'] })
  handleItem(question({ id: 'style', question: '' }))
  const answers = [{ id: 'style', selected: ['a'] }]
  // The kept answer runs up to `send` without a pause, so the call can be checked as soon as
  // `handleItem` returns.
  expect(send).toHaveBeenCalledWith('me', 'q', { kind: 'result', value: { answers } })
  expect(onAsked).not.toHaveBeenCalled()
})
