import { ZipFile } from 'yazl'

const LINK_MODE = 0o120777

/** For tests: a zip of these files. A name "link -> target" makes a link. */
export async function packZip(files: Record<string, string>): Promise<Buffer> {
  const zip = new ZipFile()
  for (const [name, content] of Object.entries(files)) {
    const [own, target] = name.split(' -> ')
    if (target) zip.addBuffer(Buffer.from(target), own!, { mode: LINK_MODE })
    else zip.addBuffer(Buffer.from(content), own!)
  }
  zip.end()
  const parts: Buffer[] = []
  for await (const part of zip.outputStream) parts.push(part as Buffer)
  return Buffer.concat(parts)
}

/** Has the zip say another size of what a file unpacks to. */
export function declareSize(zip: Buffer, name: string, bytes: number): Buffer {
  const changed = Buffer.from(zip)
  // In the list at the end, a name stands 46 bytes after the beginning of its entry.
  changed.writeUInt32LE(bytes, changed.lastIndexOf(name) - 46 + 24)
  return changed
}

/** Writes other bytes of the same length over a name, which no packer would accept. */
export function renameInZip(zip: Buffer, from: string, to: Buffer | string): Buffer {
  const [old, own] = [Buffer.from(from), Buffer.from(to)]
  if (old.length !== own.length) throw new Error('The names differ in length')
  const changed = Buffer.from(zip)
  for (let at = changed.indexOf(old); at >= 0; at = changed.indexOf(old, at + 1))
    own.copy(changed, at)
  return changed
}
