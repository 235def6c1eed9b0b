/*
 * Supplies what the office makers share: namespaces, escaping, the relationship and content type
 * parts, and the zip around them all.
 */
import { ZipFile } from 'yazl'

export const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
export const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/**
 * One pass, so the ampersand of an entity just inserted isn't escaped again.
 */
export const escapeXml = (text: string): string =>
  text.replace(/[&<>"]/g, (found) => ESCAPES[found]!)

/**
 * Ids follow the order of the list, and the makers' markup counts on it. A target with a scheme,
 * such as `https:`, is marked external; `word/document.xml` is not.
 */
export const relationships = (targets: [type: string, target: string][]) =>
  `${XML}<Relationships xmlns="${PACKAGE}/relationships">${targets
    .map(([type, target], index) => {
      const external = /^\w+:/.test(target) ? ' TargetMode="External"' : ''
      return `<Relationship Id="rId${index + 1}" Type="${OFFICE}/${type}" Target="${target}"${external}/>`
    })
    .join('')}</Relationships>`

export const contentTypes = (parts: Record<string, string>) =>
  `${XML}<Types xmlns="${PACKAGE}/content-types">` +
  '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
  '<Default Extension="xml" ContentType="application/xml"/>' +
  Object.entries(parts)
    .map(([name, type]) => {
      // `theme` becomes `application/vnd.openxmlformats-officedocument.theme+xml`.
      const full = `application/vnd.openxmlformats-officedocument.${type}+xml`
      return `<Override PartName="/${name}" ContentType="${full}"/>`
    })
    .join('') +
  '</Types>'

export async function pack(files: Record<string, string | Buffer>): Promise<Buffer> {
  const zip = new ZipFile()
  for (const [name, content] of Object.entries(files)) zip.addBuffer(Buffer.from(content), name)
  // Needed before reading: the stream ends only once no more entries can come.
  zip.end()
  const parts: Buffer[] = []
  for await (const part of zip.outputStream) parts.push(part as Buffer)
  return Buffer.concat(parts)
}
