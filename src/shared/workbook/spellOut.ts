import { CFB } from '@e965/xlsx'

/** Emoji and rare names, of which the reader takes another character when they are written by number. */
const FAR_CHARACTER_RE = /&#(x[\da-f]{5}|\d{6});/gi

interface Part {
  name: string
  content: Uint8Array
}

/** The parts of a packed workbook. */
export interface Parts {
  FileIndex: Part[]
}

export const spellOut = (markup: string): string =>
  markup.replace(FAR_CHARACTER_RE, (_, number: string) =>
    String.fromCodePoint(Number(number.replace(/^x/i, '0x'))),
  )

export function unpackSpelledOut(packed: Uint8Array): Parts {
  const parts = CFB.read(packed, { type: 'buffer' }) as Parts
  for (const part of parts.FileIndex) {
    if (!part.name.endsWith('.xml')) continue
    const markup = new TextDecoder().decode(part.content)
    const spelled = spellOut(markup)
    if (spelled !== markup) part.content = new TextEncoder().encode(spelled)
  }
  return parts
}
