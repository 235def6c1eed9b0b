import { attributeOf } from '../../../../shared/word/attributeOf'

/** Stand for the number of the page, and for how many there are, in what is drawn on each of them. */
const PAGE = '\uf8ff'
const PAGES = '\uf8fe'
const PAGE_RE = /^\s*PAGE\b/
const PAGES_RE = /^\s*NUMPAGES\b/
/** What a field is, where its result begins or ends, and a text. */
const PARTS_RE =
  /<w:instrText[^<>]*>([^<]*)|<w:fldChar\s[^<>]*?w:fldCharType="(\w+)|(<w:t(?:\s[^<>]*)?>)[^<]+/g

const mark = (step: string) => `<w:fldChar w:fldCharType="${step}"/>`
const END = `<w:r>${mark('end')}</w:r>`

/** Writes fields of the short form in the long one. */
const spellOut = (markup: string) =>
  markup
    .replace(/<w:fldSimple\s[^<>]*>/g, (field) => {
      const code = `<w:instrText>${attributeOf(field, 'w:instr') ?? ''}</w:instrText>`
      const end = field.endsWith('/>') ? END : ''
      return `<w:r>${mark('begin')}${code}${mark('separate')}</w:r>${end}`
    })
    .replaceAll('</w:fldSimple>', END)

/**
 * In headers and footers, of which the renderer draws each page's with the number that was saved last, or
 * with none where the file holds none.
 */
export function markPageNumbers(markup: string): string {
  let missing = ''
  let isResult = false
  return spellOut(markup).replace(PARTS_RE, (part, code?: string, step?: string, text?: string) => {
    if (code !== undefined) missing ||= PAGE_RE.test(code) ? PAGE : PAGES_RE.test(code) ? PAGES : ''
    else if (step === 'separate') isResult = true
    else if (!text || isResult) {
      const sign = missing
      missing = ''
      isResult = false
      if (!text) return sign && `<w:t>${sign}</w:t>${part}`
      if (sign === PAGE) return text + PAGE
    }
    return part
  })
}

/** Numbers pages as they are drawn; how many there are is known once they all are. */
export function createPageNumbers() {
  const totals: [Text, string][] = []
  let count = 0
  function number(heading: Element): void {
    const texts = document.createTreeWalker(heading, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      text.data = text.data.replaceAll(PAGE, String(count))
      if (text.data.includes(PAGES)) totals.push([text, text.data])
    }
  }
  return (pages: Iterable<Element>): void => {
    for (const page of pages) {
      count++
      page.querySelectorAll('header, footer').forEach(number)
    }
    for (const [text, marked] of totals) text.data = marked.replaceAll(PAGES, String(count))
  }
}
