import { expect, test } from 'vitest'
import { simplifyMarkup } from '../../../../shared/word/simplifyMarkup'
import { breakPages } from './breakPages'
import { inheritHeadings } from './inheritHeadings'
import { markPageNumbers } from './pageNumbers'

/** Minutes of work for whoever looks for the end of each part anew. */
test.each([
  '<w:sectPr >',
  '<w:type ',
  '<w:headerReference ',
  '<w:fldSimple ',
  '<w:t ',
  '<w:ruby>',
  '<w:sym w:font="" w:char="',
])('a document of nothing but "%s" is read once, and stays as it is', (part) => {
  const broken = part.repeat(400_000)
  for (const read of [breakPages, inheritHeadings, markPageNumbers, simplifyMarkup])
    for (const markup of [broken, `<w:sectPr>${broken}</w:sectPr>`])
      expect(read(markup) === markup).toBe(true)
})

test('a header reference without end is not written into every section', () => {
  const reference = `<w:headerReference r:id="${'x'.repeat(1_000_000)}"/>`
  const markup = `<w:sectPr>${reference}</w:sectPr>${'<w:sectPr></w:sectPr>'.repeat(1_000)}`
  expect(inheritHeadings(markup) === markup).toBe(true)
})
