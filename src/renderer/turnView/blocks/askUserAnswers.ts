import type { AskUserBlockRecord } from '../../conversation/chatTurn'

/** Questions with their answers; several choices of one question stand side by side. */
export function answeredItems(
  { schema, question, answer, answers = {} }: AskUserBlockRecord,
  unanswered: string,
): { question: string; answer: string }[] {
  if (!schema?.questions.length || Object.keys(answers).length === 0)
    return [{ question, answer: answer ?? '' }]
  return schema.questions.map((one) => ({
    question: one.question || one.header || '',
    answer: (answers[one.id] ?? '').split('\n').filter(Boolean).join(' / ') || unanswered,
  }))
}
