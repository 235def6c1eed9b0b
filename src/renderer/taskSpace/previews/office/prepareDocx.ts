import JSZip from 'jszip'
import { breakPages } from './breakPages'
import { cutDocument } from './cutDocument'
import { drawTextShapes } from './drawTextShapes'
import { inheritHeadings } from './inheritHeadings'
import { markPageNumbers } from './pageNumbers'

const TEXT = 'word/document.xml'
const HEADING_RE = /^word\/(?:header|footer)\d*\.xml$/
const NUMBERING = 'word/numbering.xml'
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

function* drawParts(markup: string): Generator<string, void> {
  for (const part of cutDocument(markup)) yield drawTextShapes(part)
}

/**
 * Puts what the renderer would leave out into a form that it draws. A long document holds only its first
 * part then; `rest` gives the markup of the others.
 */
export async function prepareDocx(bytes: Uint8Array<ArrayBuffer>) {
  const document = await JSZip.loadAsync(bytes)
  let isChanged = false
  function replace(name: string, before: string, after: string): void {
    if (after === before) return
    document.file(name, after)
    isChanged = true
  }
  for (const [name, part] of Object.entries(document.files)) {
    if (name !== NUMBERING && !HEADING_RE.test(name)) continue
    const markup = await part.async('string')
    replace(
      name,
      markup,
      name === NUMBERING ? drawBullets(markup) : drawTextShapes(markPageNumbers(markup)),
    )
  }
  const text = (await document.file(TEXT)?.async('string')) ?? ''
  const rest = drawParts(breakPages(inheritHeadings(text)))
  if (text) replace(TEXT, text, rest.next().value as string)
  const first = isChanged
    ? new Uint8Array(await document.generateAsync({ type: 'arraybuffer', compression: 'STORE' }))
    : bytes
  return { first, rest }
}
