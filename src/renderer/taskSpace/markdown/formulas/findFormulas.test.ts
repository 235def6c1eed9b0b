/*
 * Checks which spans of a text count as formulas, delimiters included, and that long runs of signs
 * nothing closes stay cheap to scan.
 */
import { expect, test } from 'vitest'
import { findFormulas } from './findFormulas'

const formulasIn = (text: string) =>
  findFormulas(text).map(({ start, end }) => text.slice(start, end))

test.each([
  ['a $x^2$ and $$\ny\n$$, \\(z\\) and \\[w\n\\]', ['$x^2$', '$$\ny\n$$', '\\(z\\)', '\\[w\n\\]']],
  ['costs $5 and $6, or \\$7 and 8$', []],
  ['$\\$5 + x$, \\$6 and $a$', ['$\\$5 + x$', '$a$']],
  ['原价$99，现价$59，$user_id和$user_name', []],
  ['`$a$` and ```\n$b$\n``` and $c$', ['$c$']],
  ['$a\nb$ and \\(a\nb\\)', []],
  ['an unclosed ` and $a$', ['$a$']],
  ['$$ $a$', ['$a$']],
  ['$a$$b$', []],
])('%j holds %j', (text, formulas) => expect(formulasIn(text)).toEqual(formulas))

test('takes no longer for signs that nothing closes', () => {
  // Of the processor, since a busy machine leaves a test waiting.
  const started = process.cpuUsage()
  // With 200,000 repeats, a search that read the rest of the text anew for every sign would grow
  // with the square of the length.
  for (const sign of ['$a ', '$$ ', '\\( ', '\\[ ', '` ', '``` ', '\\(\n', '`\n', '$a\n', '\\$'])
    findFormulas(sign.repeat(200_000) + '\n\\)')
  // cpuUsage counts in microseconds, so this allows five seconds.
  expect(process.cpuUsage(started).user).toBeLessThan(5_000_000)
})
