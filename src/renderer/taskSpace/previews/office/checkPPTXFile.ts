import JSZip from 'jszip'
import { parseDrawing } from '../../../markdown/drawings/drawingIn'
import { isOverdrawn } from '../../../markdown/drawings/isOverdrawn'

const CONTENT_TYPES = '[Content_Types].xml'
const PRESENTATION = 'ppt/presentation.xml'
const DECLARATION_RE =
  /<Override\b[^>]*\bPartName="\/(ppt\/slideMasters\/slideMaster\d+\.xml)"[^>]*>\s*/g

/** They would hold up the window as soon as the renderer loads them. */
async function dropEndlessDrawings(deck: JSZip): Promise<boolean> {
  const drawings = deck.file(/^ppt\/media\/.*\.svg$/i)
  const markup = await Promise.all(drawings.map((drawing) => drawing.async('string')))
  const endless = drawings.filter((_, index) => isOverdrawn(parseDrawing(markup[index]!)))
  for (const { name } of endless) deck.file(name, '<svg xmlns="http://www.w3.org/2000/svg"/>')
  return endless.length > 0
}

const isWellFormed = (markup: string) =>
  !new DOMParser().parseFromString(markup, 'text/xml').querySelector('parsererror')

/** The renderer's own reader never comes to the end of them. */
async function dropBrokenMarkup(deck: JSZip): Promise<boolean> {
  let hasLost = false
  for (const part of deck.file(/\.(?:xml|rels)$/i)) {
    if (isWellFormed(await part.async('string'))) continue
    deck.remove(part.name)
    hasLost = true
  }
  return hasLost
}

/** Without the style that texts have by default, which some programs leave out, the renderer draws no master. */
async function addTextStyle(deck: JSZip): Promise<boolean> {
  const markup = await deck.file(PRESENTATION)?.async('string')
  if (!markup || markup.includes('<p:defaultTextStyle>')) return false
  const style = '<p:defaultTextStyle><a:defPPr/></p:defaultTextStyle>'
  deck.file(PRESENTATION, markup.replace('</p:presentation>', `${style}$&`))
  return true
}

/** Some programs declare slide masters that their file doesn't hold, for which the renderer would show no slide. */
async function dropAbsentMasters(deck: JSZip): Promise<boolean> {
  const types = await deck.file(CONTENT_TYPES)?.async('string')
  if (!types) throw new Error(`未找到${CONTENT_TYPES}文件`)
  const sound = types.replace(DECLARATION_RE, (declaration, part: string) =>
    deck.file(part) ? declaration : '',
  )
  deck.file(CONTENT_TYPES, sound)
  return sound !== types
}

/** Mends what would keep the renderer from showing a deck, or hold up the window. */
export async function checkPPTXFile(
  bytes: Uint8Array<ArrayBuffer>,
): Promise<Uint8Array<ArrayBuffer>> {
  const deck = await JSZip.loadAsync(bytes)
  let isChanged = false
  for (const mend of [dropBrokenMarkup, dropAbsentMasters, dropEndlessDrawings, addTextStyle])
    if (await mend(deck)) isChanged = true
  if (!isChanged) return bytes
  return new Uint8Array(await deck.generateAsync({ type: 'arraybuffer', compression: 'STORE' }))
}
