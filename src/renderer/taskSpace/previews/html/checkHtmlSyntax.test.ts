// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { checkHtmlSyntax } from './checkHtmlSyntax'

/**
 * Reduces an issue to its level, tag and numbers, so that the rest of the translated wording
 * doesn't matter: "warn div 2 1" means two opened and one closed.
 */
const check = (html: string) =>
  checkHtmlSyntax(html).map(
    ({ level, message }) => `${level} ${message.match(/\b(?:div|section|\d+)\b/g)?.join(' ')}`,
  )

test.each([
  ['<div><div></div><img><br/><p/>', ['warn div 2 1']],
  ['<section-card></section-card>', ['warn section 1 0']],
  ['<script>"<div>"</script><style>a>b{}</style><!-- <div> --><x>', []],
  ['<script>var a = "say \\"hi\\""; // \\"</script>', []],
  ['<script>1</script><script type="module">var a = \\"x\\"</script>', ['error 2']],
  ['a < b <DIV class=">">x</DIV >', []],
])('%j has the issues %j', (html, issues) => expect(check(html)).toEqual(issues))

test('takes no longer for what is never closed', () => {
  // Of the processor, since a busy machine leaves a test waiting.
  const started = process.cpuUsage()
  // None of these parts finds its end, so a search that ran through the rest of the text for each
  // of them would take quadratic time.
  for (const part of ['<div ', '<!-- ', '<script>', '<style>', '<', '</p', '<a>'])
    checkHtmlSyntax(part.repeat(200_000))
  // The same for strings and comments within a script that does get closed.
  for (const part of ['`\\', '"\\', '/*', "'"])
    checkHtmlSyntax(`<script>${part.repeat(200_000)}</script>`)
  // The usage is in microseconds, so the limit is eight seconds.
  expect(process.cpuUsage(started).user).toBeLessThan(8_000_000)
})
