/** Stands for the number of the page in what is drawn on each of them. */
const MARK = '\uf8ff'
const FIELDS = [
  /(<w:instrText[^>]*>\s*PAGE\b[^<]*<\/w:instrText>[^]*?"separate"[^]*?<w:t(?:\s[^>]*)?>)[^<]*/g,
  /(<w:fldSimple\s[^>]*w:instr="\s*PAGE\b[^>]*>[^]*?<w:t(?:\s[^>]*)?>)[^<]*/g,
]

/** In headers and footers, of which the renderer draws each page's with the number that was saved last. */
export const markPageNumbers = (markup: string): string =>
  FIELDS.reduce((text, field) => text.replace(field, `$1${MARK}`), markup)

export function writePageNumbers(pages: Iterable<Element>, firstNumber: number): void {
  let number = firstNumber
  for (const page of pages) {
    for (const span of page.querySelectorAll(':is(header, footer) span'))
      if (span.textContent === MARK) span.textContent = String(number)
    number++
  }
}
