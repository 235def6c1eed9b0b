/**
 * Zstandard without compression: a frame of raw blocks for each record, so that a record is kept by
 * appending to a file that every tool of that format can read.
 */
const MAGIC = 0xfd2fb528
/** A single segment, whose size follows in four bytes. */
const DESCRIPTOR = 0xa0
const HEADER_BYTES = 9
const BLOCK_HEADER_BYTES = 3
const MAX_BLOCK_BYTES = 128 * 1024

export function toFrame(content: string): Buffer {
  const bytes = Buffer.from(content)
  const header = Buffer.alloc(HEADER_BYTES)
  header.writeUInt32LE(MAGIC)
  header.writeUInt8(DESCRIPTOR, 4)
  header.writeUInt32LE(bytes.length, 5)
  const parts = [header]
  for (let start = 0; start === 0 || start < bytes.length; start += MAX_BLOCK_BYTES) {
    const block = bytes.subarray(start, start + MAX_BLOCK_BYTES)
    const isLast = start + MAX_BLOCK_BYTES >= bytes.length
    const blockHeader = Buffer.alloc(BLOCK_HEADER_BYTES)
    blockHeader.writeUIntLE((block.length << 3) | Number(isLast), 0, BLOCK_HEADER_BYTES)
    parts.push(blockHeader, block)
  }
  return Buffer.concat(parts)
}

/** The frame that starts at a place; undefined when it is torn or none of ours. */
function readFrame(file: Buffer, start: number): { content: string; end: number } | undefined {
  if (file.length < start + HEADER_BYTES) return undefined
  if (file.readUInt32LE(start) !== MAGIC || file[start + 4] !== DESCRIPTOR) return undefined
  const parts: Buffer[] = []
  let place = start + HEADER_BYTES
  for (let isLast = false; !isLast;) {
    if (file.length < place + BLOCK_HEADER_BYTES) return undefined
    const blockHeader = file.readUIntLE(place, BLOCK_HEADER_BYTES)
    isLast = (blockHeader & 1) === 1
    const end = place + BLOCK_HEADER_BYTES + (blockHeader >> 3)
    if (file.length < end) return undefined
    parts.push(file.subarray(place + BLOCK_HEADER_BYTES, end))
    place = end
  }
  return { content: Buffer.concat(parts).toString(), end: place }
}

/** All whole frames, and how far they reach. */
export function readFrames(file: Buffer): { contents: string[]; end: number } {
  const contents: string[] = []
  let end = 0
  for (let frame = readFrame(file, 0); frame; frame = readFrame(file, end)) {
    contents.push(frame.content)
    end = frame.end
  }
  return { contents, end }
}
