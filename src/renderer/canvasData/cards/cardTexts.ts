import type { QuestionItem } from '../records'

const TITLE_LINE_RE = /^\*\*\s*\d+\.\s+([^*]+?)\s*\*\*\s*$/gm

/** The questions of a card that was written as text: each stands below its numbered bold title. */
export function parseQuestionInsightMarkdown(content: string): QuestionItem[] {
  const text = content.trim()
  const titles = [...text.matchAll(TITLE_LINE_RE)]
  return titles.map((title, index) => ({
    type: '',
    subtitle: '',
    title: title[1]!.trim(),
    insight: text.slice(title.index + title[0].length, titles[index + 1]?.index).trim(),
  }))
}

const isBoldLine = (line: string) => /^\s*\*\*[^*]+\*\*\s*$/.test(line)

/** A card ends with the paragraph below its last title; what an agent adds behind it is none of it. */
export function stripCardTail(content: string): string {
  const text = content.trim()
  const lines = text.split('\n')
  const title = lines.findLastIndex(isBoldLine)
  if (title < 0) return text
  const start = lines.findIndex((line, index) => index > title && line.trim())
  if (start < 0)
    return lines
      .slice(0, title + 1)
      .join('\n')
      .trim()
  const end = lines.findIndex((line, index) => index > start && !line.trim())
  return lines
    .slice(0, end < 0 ? undefined : end)
    .join('\n')
    .trim()
}

export const takeFirstParagraph = (text: string): string =>
  text
    .trim()
    .split(/\n\s*\n/)[0]!
    .trim()
