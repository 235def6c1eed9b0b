/*
 * Lead-ins are removed in two places: from the labels of suggestion links in Markdown, and from
 * the text of a clicked one.
 */
import { expect, test } from 'vitest'
import { extractSuggestText, stripSuggestLinkPrefixes } from './suggestLinks'

// Several lead-ins in a row go together, as in "Q: A: Why?". A link whose label has none is kept
// as written, blanks in its target included.
test.each([
  ['[追问：How so?](suggest)', '[How so?](suggest)'],
  ['[Q: A: Why?](suggest) and [Plain](suggest)', '[Why?](suggest) and [Plain](suggest)'],
  ['[想深入？→ Colours](suggest)', '[Colours](suggest)'],
  ['[Plain]( suggest ) [追问: x](suggest)', '[Plain]( suggest ) [x](suggest)'],
  ['[追问：x](https://example.com)', '[追问：x](https://example.com)'],
])('%s shows as %s', (markdown, shown) => {
  expect(stripSuggestLinkPrefixes(markdown)).toBe(shown)
})

test('a click asks the question without its lead-ins', () => {
  expect(extractSuggestText('  追问：What about tone? ')).toBe('What about tone?')
  expect(extractSuggestText(undefined)).toBe('')
})
