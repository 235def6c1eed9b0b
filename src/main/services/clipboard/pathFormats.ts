import { fileURLToPath } from 'node:url'
import { parseBuffer } from 'bplist-parser'

const trimmed = (pieces: string[]) => pieces.map((piece) => piece.trim()).filter(Boolean)

/** Ampersands come last, so that an escaped entity stays what it says. */
const unescapeXml = (text: string) =>
  text
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replace(/&apos;|&#0*39;/g, "'")
    .replaceAll('&amp;', '&')

/** A property list of macOS, as XML or binary. */
export function parseFilenamePlist(data: Buffer): string[] {
  const text = data.toString('utf8')
  if (text.includes('<plist') || text.startsWith('<?xml'))
    return [...text.matchAll(/<string>(.*?)<\/string>/gs)]
      .map(([, content]) => unescapeXml(content!))
      .filter(Boolean)
  if (!text.startsWith('bplist')) return []
  const [names] = parseBuffer<unknown>(data)
  return Array.isArray(names) ? names.filter((name) => typeof name === 'string') : []
}

/** The DROPFILES structure of Windows: a head of 20 bytes, then names that end with NUL. */
export function parseHDrop(data: Buffer): string[] {
  if (data.length < 20) return []
  const start = data.readUInt32LE(0)
  if (start === 0 || start >= data.length) return []
  const isWide = data.readUInt32LE(16) !== 0
  return trimmed(data.toString(isWide ? 'utf16le' : 'latin1', start).split('\0'))
}

export const parseFileNameW = (data: Buffer): string[] =>
  trimmed(data.toString('utf16le').split('\0'))

export const parseUriList = (data: Buffer): string[] =>
  trimmed(data.toString('utf8').split('\n'))
    .filter((line) => /^file:\/\//i.test(line))
    .flatMap((line) => {
      try {
        return [fileURLToPath(line)]
      } catch {
        return []
      }
    })
