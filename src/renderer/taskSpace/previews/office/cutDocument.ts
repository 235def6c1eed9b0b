/** Some hundred paragraphs, which are drawn within a blink. */
const PART_LENGTH = 40_000

/** Without `<` in what is quoted, so that broken markup is read once, not over and over. */
const TAG_RE = /<(\/?)[^<>"']*(?:(?:"[^"<]*"|'[^'<]*')[^<>"']*)*>/g
/** After these a new page begins by itself. */
const ENDS_PAGE_RE = /<w:sectPr[\s>]|w:type="page"/

/** The page size, margins and headers that hold at a place: those that are written down next after it. */
function createSectionReader(markup: string) {
  let start = 0
  return (place: number): string => {
    if (start < place && start >= 0) start = markup.indexOf('<w:sectPr', place)
    if (start < 0) return ''
    const section = markup.slice(start, markup.indexOf('</w:sectPr>', start))
    // What it was before a change stands within it.
    return `${section.split('<w:sectPrChange')[0]}</w:sectPr>`
  }
}

/** Cuts the markup of a long document between its paragraphs, into documents that are drawn one by one. */
export function* cutDocument(markup: string): Generator<string, void> {
  const head = /^[^]*?<w:body(?:\s[^>]*)?>/.exec(markup)?.[0]
  if (!head || markup.length < 2 * PART_LENGTH || markup.includes('<!')) return yield markup
  const sectionAt = createSectionReader(markup)
  const tags = new RegExp(TAG_RE)
  tags.lastIndex = head.length
  let [start, block, depth] = [head.length, head.length, 0]
  // A part that goes on with a section doesn't begin with the header of its first page.
  const partTo = (end: number) =>
    start === head.length
      ? markup.slice(0, end)
      : head + markup.slice(start, end).replace(/<w:titlePg[^>]*>/, '')
  for (let tag = tags.exec(markup); tag && depth >= 0; tag = tags.exec(markup)) {
    if (tag[1]) depth--
    else if (!tag[0].endsWith('/>')) depth++
    if (depth !== 0) continue
    const end = tags.lastIndex
    const isLong = end - start > PART_LENGTH && markup.length - end > PART_LENGTH
    if (isLong && !ENDS_PAGE_RE.test(markup.slice(block, end))) {
      yield `${partTo(end)}${sectionAt(end)}</w:body></w:document>`
      start = end
    }
    block = end
  }
  yield partTo(markup.length)
}
