const UTF_16_LE = 'utf-16le'
const MARKS: [encoding: string, ...bytes: number[]][] = [
  ['utf-8', 0xef, 0xbb, 0xbf],
  [UTF_16_LE, 0xff, 0xfe],
  ['utf-16be', 0xfe, 0xff],
]
/** From the one that few other texts fit to the one that fits all. */
const NARROW = ['utf-8', 'gb18030', 'windows-1252']
/** Damaged places in an otherwise good text don't make it another encoding. */
const DAMAGE_MAX = 0.1

const isPlain = (bytes: Uint8Array) => bytes.every((byte) => byte > 0 && byte < 0x80)

function fits(encoding: string, bytes: Uint8Array): boolean {
  const text = new TextDecoder(encoding).decode(bytes, { stream: true })
  const special = text.match(/[^\0-\x7f]/g) ?? []
  return special.filter((sign) => sign === '\ufffd').length <= special.length * DAMAGE_MAX
}

/** Latin letters take two bytes each in UTF-16, and always the same one of them is 0. */
function findWide(bytes: Uint8Array): string | undefined {
  const zeros = [0, 0]
  for (const [index, byte] of bytes.subarray(0, 1_000).entries())
    if (byte === 0) zeros[index % 2]!++
  const [even, odd] = zeros as [number, number]
  const [fewer, more] = [Math.min(even, odd), Math.max(even, odd)]
  if (more < Math.min(bytes.length, 1_000) / 8 || fewer > more / 2) return undefined
  return odd > even ? UTF_16_LE : 'utf-16be'
}

/** Undefined as long as the text could be in any encoding. */
export function findEncoding(bytes: Uint8Array): string | undefined {
  const marked = MARKS.find(([, ...mark]) => mark.every((byte, index) => bytes[index] === byte))
  if (marked) return marked[0]
  if (isPlain(bytes)) return undefined
  return findWide(bytes) ?? NARROW.find((encoding) => fits(encoding, bytes))
}

/** Reads a text that comes in parts. It may be in UTF-8, in UTF-16, or in the encoding of Chinese or of Western Windows. */
export function createTextDecoder(known?: string) {
  let decoder = known ? new TextDecoder(known) : undefined
  return (part: Uint8Array): string => {
    const encoding = decoder ? undefined : findEncoding(part)
    if (encoding) decoder = new TextDecoder(encoding)
    return (decoder ?? new TextDecoder()).decode(part, { stream: true })
  }
}

/** @param encoding when it is known */
export const decodeText = (bytes: Uint8Array, encoding?: string): string =>
  createTextDecoder(encoding)(bytes)
