import JSZip from 'jszip'
import mammoth from 'mammoth'
import { simplifyMarkup } from '../../../src/shared/word/simplifyMarkup'
import { writeFormulas } from './writeFormulas'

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

/** With all that it says in a form that the reader knows, and without its pictures. */
async function simplify(bytes: Uint8Array): Promise<Buffer> {
  const document = await JSZip.loadAsync(bytes)
  for (const [name, part] of Object.entries(document.files)) {
    if (!/\.(?:xml|rels)$/.test(name)) document.remove(name)
    else if (/^word\/[^/]+\.xml$/.test(name))
      document.file(name, simplifyMarkup(writeFormulas(await part.async('string'))))
  }
  return document.generateAsync({ type: 'nodebuffer', compression: 'STORE' })
}

export async function wordText(bytes: Uint8Array): Promise<string> {
  const convertImage = mammoth.images.imgElement(async () => ({ src: '' }))
  const { value } = await mammoth.convertToHtml({ buffer: await simplify(bytes) }, { convertImage })
  return toText(value)
}
