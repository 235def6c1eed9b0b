/** Stands for the number of the page in what is drawn on each of them. */
const MARK = '\uf8ff'
const PAGE_RE = /^\s*PAGE\b/
/** What a field is, in its two forms; where its result begins or ends; and a text. */
const PARTS_RE =
  /<w:instrText[^<>]*>([^<]*)|<w:fldSimple\s[^<>]*?w:instr="([^"]*)|w:fldCharType="(\w+)|(<w:t(?:\s[^<>]*)?>)[^<]*/g

/** In headers and footers, of which the renderer draws each page's with the number that was saved last. */
export function markPageNumbers(markup: string): string {
  let isPage = false
  let isResult = false
  return markup.replace(
    PARTS_RE,
    (part, code?: string, simple?: string, step?: string, text?: string) => {
      if (code !== undefined) isPage ||= PAGE_RE.test(code)
      else if (simple !== undefined) isPage = isResult = PAGE_RE.test(simple)
      else if (step === 'separate') isResult = isPage
      else if (step) isPage = isResult = false
      else if (text && isResult) {
        isPage = isResult = false
        return text + MARK
      }
      return part
    },
  )
}

export function writePageNumbers(pages: Iterable<Element>, firstNumber: number): void {
  let number = firstNumber
  for (const page of pages) {
    for (const span of page.querySelectorAll(':is(header, footer) span'))
      if (span.textContent === MARK) span.textContent = String(number)
    number++
  }
}
