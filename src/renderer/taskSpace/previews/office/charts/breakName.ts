import { measureNames } from './measureNames'
import type { Letters } from './measureNames'

/** Chinese breaks anywhere but before what closes. */
const PARTS_RE = /(?:[!-\u10ff\u2010-\u2027]+|[^])[、。，：；！？）》】]*/gu
/** Of the size of letters; smaller ones can't be read well. */
export const SMALLEST = 0.7

/** The size of letters in which no word of some names is wider; 0 when there is none. */
export function fitWords(
  names: string[],
  letters: Letters,
  width: number,
  mayShrink: boolean,
): number {
  const words = [...new Set(names.flatMap((name) => name.match(PARTS_RE) ?? []))]
  const smallest = letters.fontSize * (mayShrink ? SMALLEST : 1)
  for (let { fontSize } = letters; fontSize >= smallest; fontSize--)
    if (measureNames(words, { ...letters, fontSize }).width <= width) return fontSize
  return 0
}

/** A name in lines of whole words. The renderer would break some words that fit. */
export function breakName(name: string, letters: Letters, width: number): string {
  const lines = ['']
  for (const part of name.match(PARTS_RE) ?? []) {
    const longer = lines.at(-1) + part
    if (measureNames([longer.trim()], letters).width <= width) lines[lines.length - 1] = longer
    else lines.push(part)
  }
  return lines.map((line) => line.trim()).join('\n')
}
