import { beginsNext } from '../../../markdown/dollars/beginsNext'
import { createFinder } from '../../createFinder'

export interface FormulaSpan {
  start: number
  end: number
}

const isBlank = (character = ' ') => /\s/.test(character)

/**
 * The formulas of a text with their delimiters, from left to right. Code between backticks holds none.
 * Takes time in proportion to the text, also when nothing in it is ever closed.
 */
export function findFormulas(text: string): FormulaSpan[] {
  const find = {
    fence: createFinder(text, '```'),
    tick: createFinder(text, '`'),
    line: createFinder(text, '\n'),
    dollars: createFinder(text, '$$'),
    dollar: createFinder(text, '$'),
    bracket: createFinder(text, '\\]'),
    parenthesis: createFinder(text, '\\)'),
  }
  const endsBeforeLine = (at: number, from: number) => {
    const line = find.line(from)
    return at > from && (line < 0 || at < line)
  }

  /** After the code that begins here, or after the sign when it begins none. */
  const skipCode = (at: number): number => {
    if (text.startsWith('```', at)) {
      const end = find.fence(at + 3)
      return end < 0 ? at + 3 : end + 3
    }
    const end = find.tick(at + 1)
    return endsBeforeLine(end, at + 1) ? end + 1 : at + 1
  }

  const inlineDollarEnd = (at: number): number => {
    if (text[at - 1] === '$' || isBlank(text[at + 1])) return -1
    const isAmount = text.startsWith('\\$', at + 1)
    const end = find.dollar(isAmount ? at + 3 : at + 1)
    const isFormula =
      endsBeforeLine(end, at + 1) &&
      !/[\s\\]/.test(text[end - 1]!) &&
      text[end + 1] !== '$' &&
      !beginsNext(text, end)
    return isFormula ? end + 1 : -1
  }

  /** Where the formula that begins here ends, or -1. */
  const formulaEnd = (at: number): number => {
    const close = (end: number) => (end > at + 2 ? end + 2 : -1)
    if (text.startsWith('$$', at)) return close(find.dollars(at + 3))
    if (text[at] === '$') return inlineDollarEnd(at)
    if (text[at + 1] === '[') return close(find.bracket(at + 2))
    if (text[at + 1] !== '(') return -1
    const end = find.parenthesis(at + 2)
    return endsBeforeLine(end, at + 2) ? end + 2 : -1
  }

  const spans: FormulaSpan[] = []
  const sign = /[`$\\]/g
  for (let match = sign.exec(text); match; match = sign.exec(text)) {
    const start = match.index
    if (match[0] === '`') {
      sign.lastIndex = skipCode(start)
      continue
    }
    const end = formulaEnd(start)
    if (end > 0) spans.push({ start, end })
    // An escaped sign opens nothing.
    sign.lastIndex =
      end > 0 ? end : start + (match[0] === '\\' ? 2 : text[start + 1] === '$' ? 2 : 1)
  }
  return spans
}
