/*
 * Runs `useAnswers` without a component, on questions that `panelQuestions` makes from a small
 * schema, and checks what reaches `submit`. Each test drives the panel through its handlers as a
 * user would, then reads its state or the `sent` list. The last test calls `panelQuestions` alone.
 */
import { expect, test } from 'vitest'
import { effectScope, reactive } from 'vue'
import type { AskUserBlockRecord } from '../../conversation/chatTurn'
import { panelQuestions } from './panelQuestions'
import { useAnswers } from './useAnswers'
import type { CollectedAnswers } from './useAnswers'

const options = ['A', 'B', 'C'].map((label) => ({ label, description: '' }))
const single = (id: string) => ({ id, question: id, options })
const multi = (id: string) => ({ id, question: id, options, multiSelect: true })

/**
 * Takes questions from `multi` too, whose extra field does no harm to the type.
 */
function ask(...questions: ReturnType<typeof single>[]) {
  // Reactive, so that a test can replace the schema and the watch in `useAnswers` notices.
  const asked = reactive({ id: 'ask', schema: { questions } })
  const sent: CollectedAnswers[] = []
  // The scope owns the watch and the computed values, as a component would.
  const panel = effectScope().run(() =>
    useAnswers(
      () => asked.id,
      () => panelQuestions({ ...asked, question: '' }, ''),
      (collected) => void sent.push(collected),
    ),
  )!
  return { panel, asked, sent }
}

test('choices lead from question to question, and the last one sends', () => {
  const { panel, sent } = ask(single('one'), single('two'))
  panel.selectOption('B')
  expect(panel.question.value?.id).toBe('two')
  // On the last page a choice sends, provided every question is settled; here both are.
  panel.selectOption('C')
  expect(sent).toEqual([{ answers: { one: 'B', two: 'C' }, display: 'B；C' }])
})

test('the first choice of a single question counts without a touch', () => {
  const { panel, sent } = ask(single('one'))
  // A single choice starts with its first option selected, so A is sent.
  panel.handleNextOrSubmit()
  expect(sent[0]!.answers).toEqual({ one: 'A' })
})

test('several choices keep their order, own words come last, and what was skipped is left out', () => {
  const { panel, sent } = ask(multi('many'), single('skipped'), multi('open'))
  // Choosing A again takes it out: C, then C A, then C A B, then C B.
  for (const value of ['C', 'A', 'B', 'A']) panel.selectOption(value)
  panel.handleCustomInput(' D ')
  panel.handleCustomSubmit()
  // The third question has no answer yet, so submitting own words neither sends nor turns the
  // page.
  expect(panel.page.value).toBe(0)
  panel.handleNextOrSubmit()
  panel.skipCurrentQuestion()
  // Unlike `handleCustomSubmit`, this sends with gaps: `open` has no parts and is dropped.
  panel.handleNextOrSubmit()
  expect(sent).toEqual([{ answers: { many: 'C\nB\nD' }, display: 'C / B / D' }])
})

test('own words take the place of a single choice', () => {
  const { panel, sent } = ask(single('one'))
  panel.handleCustomInput('mine')
  expect(panel.answer.value?.selected).toEqual([])
  // Blank words do not bring back the option that the first words cleared, so nothing is left to
  // send.
  panel.handleCustomInput('  ')
  expect(panel.isAnswered.value).toBe(false)
  panel.handleCustomSubmit()
  expect(sent).toEqual([])
  panel.handleCustomInput('mine')
  panel.handleCustomSubmit()
  expect(sent[0]!.answers).toEqual({ one: 'mine' })
})

test('other questions begin anew; the same ones that come again change nothing', async () => {
  const { panel, asked } = ask(multi('one'), multi('two'))
  panel.selectOption('B')
  panel.handleNextOrSubmit()
  // An equal copy gives the same JSON, so the watch does not fire and the page stays.
  asked.schema = structuredClone({ questions: [multi('one'), multi('two')] })
  // The watch runs in a microtask that was queued by the assignment, so one turn of the queue is
  // enough.
  await Promise.resolve()
  expect(panel.page.value).toBe(1)
  asked.schema = { questions: [multi('one'), multi('three')] }
  await Promise.resolve()
  expect(panel.page.value).toBe(0)
  expect(panel.isAnswered.value).toBe(false)
})

test('a request that only lists commands asks for one of them', () => {
  const commands = [{ name: 'play', description: 'Plays a message' }]
  const asked: Pick<AskUserBlockRecord, 'commands' | 'question'> = { commands, question: '' }
  expect(panelQuestions(asked, 'Choose')).toEqual([
    {
      id: 'q-0',
      text: 'Choose',
      isMultiSelect: false,
      options: [{ value: 'play', text: 'Plays a message' }],
    },
  ])
})
