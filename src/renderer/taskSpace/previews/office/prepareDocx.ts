import JSZip from 'jszip'
import { drawTextShapes } from './drawTextShapes'

const TEXT_PART_RE = /^word\/(?:document|header\d*|footer\d*)\.xml$/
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

/** Puts what the renderer would leave out into a form that it draws. Returns the file as it was if there is none. */
export async function prepareDocx(
  bytes: Uint8Array<ArrayBuffer>,
): Promise<Uint8Array<ArrayBuffer>> {
  const document = await JSZip.loadAsync(bytes)
  let isChanged = false
  for (const [name, part] of Object.entries(document.files)) {
    if (name !== NUMBERING && !TEXT_PART_RE.test(name)) continue
    const text = await part.async('string')
    const drawn = name === NUMBERING ? drawBullets(text) : drawTextShapes(text)
    if (drawn === text) continue
    document.file(name, drawn)
    isChanged = true
  }
  return isChanged
    ? new Uint8Array(await document.generateAsync({ type: 'arraybuffer', compression: 'STORE' }))
    : bytes
}
