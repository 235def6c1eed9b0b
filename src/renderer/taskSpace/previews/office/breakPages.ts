const SECTION_RE = /<w:sectPr[\s>][^]*?<\/w:sectPr>/g
const GOES_ON_RE = /<w:type\s[^>]*"continuous"/
const PAGE_END = '<w:r><w:br w:type="page"/></w:r>'

/**
 * The renderer can't tell sections that go on below the last one, as columns do, from those that begin a page.
 * So it is told to join them all, and to break pages where the markup says so.
 */
export function breakPages(markup: string): string {
  // Where pages ended when the document was last printed, which the renderer then takes for breaks too.
  const text = markup.replace(/<w:lastRenderedPageBreak\s*\/>/g, '')
  const sections = Array.from(text.matchAll(SECTION_RE))
  let [done, start] = ['', 0]
  for (const [index, { index: place }] of sections.entries()) {
    const next = sections[index + 1]?.[0]
    if (!next || GOES_ON_RE.test(next)) continue
    const end = text.indexOf('</w:p>', place)
    done += text.slice(start, end) + PAGE_END
    start = end
  }
  return done + text.slice(start)
}
