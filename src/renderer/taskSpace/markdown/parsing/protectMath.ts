/*
 * Swaps each formula for an empty span that carries its index, and returns a function that puts
 * the formulas back. The index points into the list of this one call, so a text has to be restored
 * by the function that came with it. The span and the pattern that finds it must change together.
 */
import { findFormulas } from '../formulas/findFormulas'

const PLACEHOLDER_RE = /<span class="math-ph" data-math-idx="(\d+)"><\/span>/g

const placeholder = (index: number) => `<span class="math-ph" data-math-idx="${index}"></span>`

export interface ProtectedText {
  text: string
  restoreMath: (markup: string) => string
}

/** Takes the formulas out of a text, so that the parser leaves their signs alone. */
export function protectMath(source: string): ProtectedText {
  const formulas: string[] = []
  let text = ''
  let position = 0
  for (const { start, end } of findFormulas(source)) {
    text += source.slice(position, start) + placeholder(formulas.length)
    formulas.push(source.slice(start, end))
    position = end
  }
  return {
    text: text + source.slice(position),
    // A function, because in a replacement string the "$$" of a formula would shrink to "$". A
    // mark with an unknown index stays.
    restoreMath: (markup) =>
      markup.replace(PLACEHOLDER_RE, (mark, index: string) => formulas[Number(index)] ?? mark),
  }
}
