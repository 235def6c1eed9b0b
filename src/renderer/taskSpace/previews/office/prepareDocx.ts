import JSZip from 'jszip'
import { simplifyMarkup } from '../../../../shared/word/simplifyMarkup'
import { breakPages } from './breakPages'
import { createGraphics } from './createGraphics'
import { cutDocument } from './cutDocument'
import { drawTextShapes } from './drawTextShapes'
import { writeKnownFormulas } from './formulas'
import { inheritHeadings } from './inheritHeadings'
import { markPageNumbers } from './pageNumbers'
import { spreadLines } from './spreadLines'

const TEXT = 'word/document.xml'
const HEADING_RE = /^word\/(?:header|footer)\d*\.xml$/
const NOTES_RE = /^word\/(?:foot|end)notes\.xml$/
const NUMBERING = 'word/numbering.xml'
const STYLES = 'word/styles.xml'
/** Signs of fonts that only some systems have. */
const BULLETS: Record<string, string> = {
  '\uf0b7': '•',
  '\uf0a7': '▪',
  '\uf0a8': '▫',
  '\uf06e': '■',
  '\uf06c': '●',
  '\uf075': '◆',
  '\uf0d8': '➢',
  '\uf0e0': '→',
  '\uf0fc': '✓',
}

const drawBullets = (numbering: string) =>
  numbering.replace(/[\uf000-\uf0ff]/g, (sign) => BULLETS[sign] ?? '•')

const toKnownForm = (markup: string) =>
  drawTextShapes(writeKnownFormulas(simplifyMarkup(spreadLines(markup))))

/** What else than the text needs another form, by the name of its part. */
function writerFor(name: string): ((markup: string) => string) | undefined {
  if (name === NUMBERING) return drawBullets
  if (name === STYLES) return spreadLines
  if (NOTES_RE.test(name)) return toKnownForm
  return HEADING_RE.test(name) ? (markup) => toKnownForm(markPageNumbers(markup)) : undefined
}

function* drawParts(
  markup: string,
  markGraphics: (markup: string) => string,
): Generator<string, void> {
  for (const part of cutDocument(markup)) yield toKnownForm(markGraphics(part))
}

/**
 * Puts what the renderer would leave out into a form that it draws. A long document holds only its first
 * part then; `rest` gives the markup of the others.
 */
export async function prepareDocx(bytes: Uint8Array<ArrayBuffer>, closed: AbortSignal) {
  const document = await JSZip.loadAsync(bytes)
  const graphics = createGraphics(document, closed)
  let isChanged = false
  function replace(name: string, before: string, after: string): void {
    if (after === before) return
    document.file(name, after)
    isChanged = true
  }
  for (const [name, part] of Object.entries(document.files)) {
    const write = writerFor(name)
    if (!write) continue
    const markup = await part.async('string')
    replace(name, markup, write(markup))
  }
  const text = (await document.file(TEXT)?.async('string')) ?? ''
  const rest = drawParts(breakPages(inheritHeadings(text)), graphics.mark)
  if (text) replace(TEXT, text, rest.next().value as string)
  const first = isChanged
    ? new Uint8Array(await document.generateAsync({ type: 'arraybuffer', compression: 'STORE' }))
    : bytes
  return { first, rest, graphics }
}
