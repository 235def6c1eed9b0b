import mammoth from 'mammoth'

const ENTITIES: Record<string, string> = { lt: '<', gt: '>', quot: '"', amp: '&' }

/** Headings, lists and tables stay what they are; everything else is plain text. */
const toText = (html: string): string =>
  html
    .replace(/<\/p>(?=<\/t[dh]>)/g, '')
    .replace(/<\/t[dh]>(?!<\/tr>)/g, ' | ')
    .replace(/<h(\d)>/g, (_tag, level) => `\n${'#'.repeat(level)} `)
    .replace(/<li>/g, '- ')
    .replace(/<br \/>|<\/(?:p|h\d|li|tr)>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(lt|gt|quot|amp);/g, (_entity, name) => ENTITIES[name]!)
    .trim()

export async function wordText(bytes: Uint8Array): Promise<string> {
  const convertImage = mammoth.images.imgElement(async () => ({ src: '' }))
  const { value } = await mammoth.convertToHtml({ buffer: Buffer.from(bytes) }, { convertImage })
  return toText(value)
}
