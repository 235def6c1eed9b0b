import type { AskedQuestion } from '../../../../shared/localRuntime'

interface AlignedAnswer {
  id: string
  selected: string[]
}

/** An answer for each question in its order, an empty one where the user gave none. */
export const alignQuestionAnswers = (
  questions: AskedQuestion[],
  answers: Record<string, string[]>,
): AlignedAnswer[] =>
  questions.map((question, position) => {
    const id = question.id || String(position)
    return { id, selected: answers[id] ?? answers[position] ?? [] }
  })
