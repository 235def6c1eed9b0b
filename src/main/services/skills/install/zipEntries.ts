import type { Entry } from 'yauzl'

/** Bits of the Unix mode in which an entry was packed. */
const TYPE_MASK = 0o170000
const LINK_TYPE = 0o120000

const utf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

/** Chinese Windows packs names in its own encoding and doesn't say so. */
function decodeName(bytes: Buffer): string {
  try {
    return utf8.decode(bytes)
  } catch {
    return new TextDecoder('gbk').decode(bytes)
  }
}

/** Names come as stored, so that nothing is tidied away before it is judged. */
export const RAW_NAMES = { lazyEntries: true, autoClose: false, decodeStrings: false } as const

export const entryName = (entry: Entry): string =>
  decodeName(entry.fileName as unknown as Buffer).replace(/\\/g, '/')

export const isFolderEntry = (name: string): boolean => name.endsWith('/')

const modeOf = ({ externalFileAttributes }: Entry) => externalFileAttributes >>> 16

export const isLinkEntry = (entry: Entry): boolean => (modeOf(entry) & TYPE_MASK) === LINK_TYPE

/** Scripts stay executable. */
export const rightsOf = (entry: Entry): number => (modeOf(entry) & 0o111 ? 0o755 : 0o644)

/** Fails for a name that would lead out of the folder that a zip is unpacked into. */
export function assertSafeName(name: string): void {
  if (name.includes('\0')) throw new Error('zip 包含非法条目名（NUL 字符）')
  if (/^(\/|[A-Za-z]:)/.test(name)) throw new Error(`zip 包含绝对路径条目: ${name}`)
  if (name.split('/').includes('..')) throw new Error(`zip 包含路径穿越条目: ${name}`)
}
