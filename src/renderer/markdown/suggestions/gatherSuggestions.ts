import type { MarkdownPart } from '../parser/parseBlocks'
import { withoutPieces } from '../parser/pieces'
import { SUGGEST_HREF } from '../suggestLinks'

const SUGGESTION = `a[href="${SUGGEST_HREF}"]`
/** Words that only lead to the suggestions, which get a heading of their own. */
const SUGGEST_LEAD_TEXT_RE = /^\s*想深入\s*[?？]?\s*(?:→|->|-&gt;)?\s*$/

export interface GatheredSuggestions {
  /** What remains of the text. */
  parts: MarkdownPart[]
  questions: string[]
  /** The part after which the questions stand. */
  at: number
}

/** Takes the suggestions out of some markup, and with them whatever held nothing else. */
function takeSuggestions(html: string, questions: string[]): string {
  const { body } = new DOMParser().parseFromString(withoutPieces(html), 'text/html')
  const elements = [...body.querySelectorAll('p, li, div, ul, ol')]
  const holders = new Set(elements.filter((element) => element.querySelector(SUGGESTION)))
  for (const link of body.querySelectorAll(SUGGESTION)) {
    questions.push(link.textContent ?? '')
    link.remove()
  }
  for (const element of elements) {
    const text = element.textContent ?? ''
    const isEmptied = holders.has(element) && !text.trim() && !element.querySelector('img')
    if (isEmptied || SUGGEST_LEAD_TEXT_RE.test(text)) element.remove()
  }
  return body.innerHTML.trim()
}

/** Agents scatter the questions that they suggest over lines, paragraphs and lists. */
export function gatherSuggestions(parts: MarkdownPart[]): GatheredSuggestions {
  const at = parts.findIndex((part) => part.hasSuggestion)
  const questions: string[] = []
  if (at < 0) return { parts, questions, at }
  const rest = parts.map((part) =>
    part.hasSuggestion || part.html.includes('想深入')
      ? { ...part, html: takeSuggestions(part.html, questions) }
      : part,
  )
  return { parts: rest, questions, at }
}
