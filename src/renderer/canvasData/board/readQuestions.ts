import { parseQuestionInsightMarkdown } from '../cards/cardTexts'
import type { QuestionItem } from '../records'

const OPENING_FENCE_RE = /^```(?:json)?\s*/
const CLOSING_FENCE_RE = /\s*```$/

const textOf = (value: unknown) => (value ? String(value) : '')

function readJson(content: string): QuestionItem[] {
  const text = content.trim()
  const bare = text.startsWith('```')
    ? text.replace(OPENING_FENCE_RE, '').replace(CLOSING_FENCE_RE, '')
    : text
  const [start, end] = [bare.indexOf('['), bare.lastIndexOf(']')]
  try {
    const list: unknown = JSON.parse(start >= 0 && end > start ? bare.slice(start, end + 1) : bare)
    if (!Array.isArray(list)) return []
    return list.map(({ type, subtitle, title, insight }: Record<string, unknown>) => ({
      type: textOf(type),
      subtitle: textOf(subtitle),
      title: textOf(title),
      insight: textOf(insight),
    }))
  } catch {
    return []
  }
}

/** The questions of a card that holds them in its text, as an agent's JSON or as markdown. */
export function readQuestions(content: string): QuestionItem[] {
  const questions = readJson(content)
  return questions.length > 0 ? questions : parseQuestionInsightMarkdown(content)
}
