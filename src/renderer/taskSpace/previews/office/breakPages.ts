import { eachElement } from '../../../../shared/word/eachElement'

const GOES_ON_RE = /<w:type\s[^<>]*"continuous"/
const PAGE_END = '<w:r><w:br w:type="page"/></w:r>'

/**
 * The renderer can't tell sections that go on below the last one, as columns do, from those that begin a page.
 * So it is told to join them all, and to break pages where the markup says so.
 */
export function breakPages(markup: string): string {
  // Where pages ended when the document was last printed, which the renderer then takes for breaks too.
  const text = markup.replace(/<w:lastRenderedPageBreak\s*\/>/g, '')
  const sections: { place: number; goesOn: boolean }[] = []
  eachElement(text, 'w:sectPr', (section, place) => {
    sections.push({ place, goesOn: GOES_ON_RE.test(section) })
    return section
  })
  let [done, start, end] = ['', 0, 0]
  for (const [index, { place }] of sections.entries()) {
    if (sections[index + 1]?.goesOn !== false) continue
    if (end < place) end = text.indexOf('</w:p>', place)
    if (end < 0) break
    done += text.slice(start, end) + PAGE_END
    start = end
  }
  return done + text.slice(start)
}
