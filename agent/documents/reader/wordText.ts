import JSZip from 'jszip'
import mammoth from 'mammoth'
import { simplifyMarkup, textIn } from '../../../src/shared/word/simplifyMarkup'
import { markGaps, spreadCells } from './spreadCells'
import { writeFormulas } from './writeFormulas'
import { createGraphicWriter } from './writeGraphics'

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', quot: '"', amp: '&' }

/** Headings, lists and tables stay what they are; everything else is plain text. */
const toText = (html: string): string =>
  html
    .replace(/<\/p>(?=<\/t[dh]>)/g, '')
    .replace(/<\/t[dh]>(?!<\/tr>)/g, ' | ')
    .replace(/<h(\d)>/g, (_tag, level) => `\n${'#'.repeat(level)} `)
    .replace(/<li>/g, '- ')
    .replace(/<br \/>|<\/(?:p|h\d|li|tr)>/g, '\n')
    // Within an item, a further list begins right behind the text.
    .replace(/(?<=[^\n>]|<\/\w+>)<[ou]l>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/&(lt|gt|quot|amp);/g, (_entity, name) => ENTITIES[name]!)
    .trim()

/** What stands above and below the text on every page, most of it in several parts alike. */
async function readHeadings(document: JSZip): Promise<string> {
  const lines = new Set<string>()
  for (const [name, part] of Object.entries(document.files)) {
    const [, kind] = /^word\/(header|footer)\d*\.xml$/.exec(name) ?? []
    const paragraphs = kind ? simplifyMarkup(await part.async('string')).split('</w:p>') : []
    const text = paragraphs.map(textIn).filter(Boolean).join(' | ')
    if (text) lines.add(`<p>${kind === 'header' ? 'Header' : 'Footer'}: ${text}</p>`)
  }
  return [...lines].join('')
}

/** With all that it says in a form that the reader knows, and without its pictures. */
async function simplify(document: JSZip): Promise<Buffer> {
  const writeGraphics = await createGraphicWriter(document)
  for (const [name, part] of Object.entries(document.files)) {
    // With a folder, all that lies in it would go.
    if (!part.dir && !/\.(?:xml|rels)$/.test(name)) document.remove(name)
    else if (/^word\/[^/]+\.xml$/.test(name)) {
      const markup = writeFormulas(writeGraphics(await part.async('string')))
      document.file(name, markGaps(simplifyMarkup(markup)))
    }
  }
  return document.generateAsync({ type: 'nodebuffer', compression: 'STORE' })
}

export async function wordText(bytes: Uint8Array): Promise<string> {
  const document = await JSZip.loadAsync(bytes)
  const headings = await readHeadings(document)
  const convertImage = mammoth.images.imgElement(async () => ({ src: '' }))
  const buffer = await simplify(document)
  const { value } = await mammoth.convertToHtml(
    { buffer },
    { convertImage, transformDocument: spreadCells },
  )
  return toText(`${value}<br />${headings}`)
}
