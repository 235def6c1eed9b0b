import { expect, test, vi } from 'vitest'
import { converse, frame } from '../../store/testing/conversation'
import { createApprovals } from './answerApproval'
import { createAnswers } from './answerQuestion'

const answerQuestion = vi.fn(async () => ({ ok: true }))
const cancelQuestion = vi.fn(async () => ({ ok: true }))
const answerApproval = vi.fn(async () => ({ ok: true }))
vi.stubGlobal('window', { api: { sandbox: { answerQuestion, cancelQuestion, answerApproval } } })

const QUESTION = frame('_spindrel-ext/question', {
  toolCallId: 'q',
  request: { questions: [{ id: 'size', question: 'Size?' }] },
})

function ask(key?: string) {
  const store = converse()
  store.startTurn('')
  store.hear(QUESTION)
  const sendText = vi.fn(async () => {})
  const endUnanswered = vi.fn()
  const side = { store, hostKey: () => key }
  const answers = createAnswers({ ...side, sendText, endUnanswered })
  return { ...answers, approve: createApprovals(side), sendText, endUnanswered }
}

test.each([['a local canvas', 'canvas-1'], ['a cloud canvas']])(
  'the agent of %s gets its answers',
  async (_, key?: string) => {
    const { handleAnswer, approve } = ask(key)
    await handleAnswer('', { size: 'A3' })
    expect(answerQuestion).toHaveBeenCalledWith('q', { size: 'A3' }, key)
    await ask(key).handleSkip('')
    expect(cancelQuestion).toHaveBeenCalledWith('q', 'skipped', key)
    await approve('r', 'allow')
    const request = { requestId: 'r', decision: 'allow', sessionKey: key }
    expect(answerApproval).toHaveBeenCalledWith(request)
  },
)

test('an answer that nobody waits for goes on as a text, and a skipped question ends its turn', async () => {
  answerQuestion.mockRejectedValueOnce(new Error('gone'))
  cancelQuestion.mockResolvedValueOnce({ ok: false })
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'info').mockReturnValue()
  const answered = ask()
  await answered.handleAnswer('', { size: 'A3' })
  expect(answered.sendText).toHaveBeenCalledWith('A3')
  const skipped = ask()
  await skipped.handleSkip('')
  expect(skipped.endUnanswered).toHaveBeenCalled()
})
