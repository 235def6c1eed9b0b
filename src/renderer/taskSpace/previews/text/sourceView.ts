/*
 * Builds a view of numbered source text in two passes. Plain pieces are appended while the text
 * comes in; then the whole text is highlighted at once and each piece gets its share of the
 * markup. The view must stand in the page before it is filled, as both passes give up when they
 * find it detached.
 */
import { highlightCode } from '../../../markdown/highlight/highlightCode'
import { element } from '../../../ui/element'
import { copyAsWritten } from './copyAsWritten'
import { createPacer } from './createPacer'
import { cutIntoPieces } from './cutIntoPieces'
import type { TextParts } from './cutIntoPieces'
import '../../../markdown/highlight/highlight.css'

/** The numbers of a piece's lines; one that began in the piece before has its number there. */
function numberLines(text: string, firstLine: number, isContinued: boolean, isLast: boolean) {
  // A closing newline starts no further line unless the text ends there: "a\nb\n" gets 2 numbers
  // as a middle piece, 3 as the last.
  const count = text.split('\n').length - (text.endsWith('\n') && !isLast ? 1 : 0)
  const numbers = Array.from({ length: count }, (_, index) => `${firstLine + index}`)
  if (isContinued) numbers[0] = ' '
  return numbers.join('\n')
}

const drawPiece = (numbers: string, code: Element) =>
  element(
    'div',
    'task-space__code-piece',
    {},
    element('div', 'task-space__preview-line-numbers', { 'aria-hidden': 'true' }, numbers),
    element('pre', '', {}, code),
  )

async function colour(codes: HTMLElement[], texts: string[], language: string): Promise<void> {
  let position = 0
  // Offsets where pieces meet, without the text's end: lengths 5, 3 and 4 give 5 and 8.
  const cuts = texts.slice(0, -1).map((text) => (position += text.length))
  const markup = await highlightCode(texts.join(''), language, cuts)
  if (!markup) return
  const pace = createPacer()
  for (const [index, code] of codes.entries()) {
    if (!code.isConnected) return
    code.innerHTML = markup[index]!
    await pace()
  }
}

/** An empty view of source text, which starts wrapped. */
export function createSourceView(): HTMLElement {
  const view = element('div', 'task-space__preview-code-wrap is-wrap', { tabindex: '0' })
  copyAsWritten(view)
  return view
}

/** Fills a view piece after piece, then colours it. Stops when another preview has taken its place. */
export async function fillSourceView(
  view: HTMLElement,
  content: TextParts,
  language: string,
): Promise<void> {
  const pace = createPacer()
  const texts: string[] = []
  const codes: HTMLElement[] = []
  let line = 1
  const add = (text: string, isLast: boolean) => {
    const code = element('code', language && `language-${language}`, {}, text)
    const isContinued = texts.length > 0 && !texts.at(-1)!.endsWith('\n')
    view.append(drawPiece(numberLines(text, line, isContinued, isLast), code))
    // Adds newlines, not lines, so a piece cut within a line leaves its successor on the same
    // number.
    line += text.split('\n').length - 1
    texts.push(text)
    codes.push(code)
  }
  // One piece is held back, since only the loop's end tells which is last.
  let waiting: string | undefined
  for await (const text of cutIntoPieces(content)) {
    if (!view.isConnected) return
    if (waiting !== undefined) add(waiting, false)
    waiting = text
    await pace()
  }
  add(waiting ?? '', true)
  await colour(codes, texts, language)
}
