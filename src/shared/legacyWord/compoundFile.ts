import { joinBytes } from '../joinBytes'

const HEADER = 512
const ENTRY = 128
/** From here on, a number ends a chain or marks a free place. */
const SPECIAL = 0xfffffffa
const STREAM = 2

interface Header {
  sectorSize: number
  /** Small streams lie in smaller pieces, which one large stream holds. */
  pieceSize: number
  /** Below this a stream is a small one. */
  largeFrom: number
  /** How many sectors the table of sectors takes, and the first of them. */
  tableLength: number
  tableStart: number[]
  /** Where the list of the others begins. */
  moreOfTable: number
  directory: number
  pieceTable: number
}

interface Entry {
  name: string
  type: number
  start: number
  size: number
}

type ReadSector = (sector: number) => Uint8Array

export const viewOf = ({ buffer, byteOffset, length }: Uint8Array) =>
  new DataView(buffer, byteOffset, length)

const numbersOf = (bytes: Uint8Array): number[] => {
  const view = viewOf(bytes)
  return Array.from({ length: bytes.length >> 2 }, (_, index) => view.getUint32(index * 4, true))
}

/** Each number leads to the next one; one that leads back ends the chain. */
function* followChain(start: number, next: (number: number) => number): Generator<number> {
  const visited = new Set<number>()
  for (let number = start; number < SPECIAL && !visited.has(number); number = next(number)) {
    visited.add(number)
    yield number
  }
}

/** Undefined for sizes that no such file has. */
function readHeader(bytes: Uint8Array): Header | undefined {
  if (bytes.length < HEADER) return undefined
  const view = viewOf(bytes)
  const sectorSize = 2 ** view.getUint16(0x1e, true)
  const pieceSize = 2 ** view.getUint16(0x20, true)
  if (sectorSize < 128 || sectorSize > 4096 || pieceSize < 32 || pieceSize > 4096) return undefined
  return {
    sectorSize,
    pieceSize,
    largeFrom: view.getUint32(0x38, true),
    tableLength: view.getUint32(0x2c, true),
    tableStart: numbersOf(bytes.subarray(0x4c, HEADER)),
    moreOfTable: view.getUint32(0x44, true),
    directory: view.getUint32(0x30, true),
    pieceTable: view.getUint32(0x3c, true),
  }
}

/** Which sector follows each; undefined when the table goes beyond the file. */
function readTable(header: Header, read: ReadSector): number[] | undefined {
  const { sectorSize, tableLength, tableStart, moreOfTable } = header
  const isWhole = (sector: number) => read(sector).length === sectorSize
  const sectors = new Set(tableStart)
  const next = (sector: number) => numbersOf(read(sector)).at(-1) ?? SPECIAL
  for (const list of followChain(moreOfTable, next)) {
    if (!isWhole(list)) return undefined
    for (const sector of numbersOf(read(list)).slice(0, -1)) sectors.add(sector)
  }
  const listed = [...sectors].filter((sector) => sector < SPECIAL).slice(0, tableLength)
  if (listed.length === 0 || !listed.every(isWhole)) return undefined
  return listed.flatMap((sector) => numbersOf(read(sector)))
}

function readEntry(bytes: Uint8Array): Entry | undefined {
  const view = viewOf(bytes)
  const length = view.getUint16(0x40, true)
  if (length < 2 || length > 64) return undefined
  return {
    name: new TextDecoder('utf-16le').decode(bytes.subarray(0, length - 2)),
    type: view.getUint8(0x42),
    start: view.getUint32(0x74, true),
    size: view.getUint32(0x78, true),
  }
}

const readDirectory = (bytes: Uint8Array) =>
  Array.from({ length: Math.floor(bytes.length / ENTRY) }, (_, index) =>
    readEntry(bytes.subarray(index * ENTRY, (index + 1) * ENTRY)),
  )

/**
 * Reads one named stream out of a file that holds many, as older Office programs wrote them. Nothing
 * that the file claims makes it take more memory than the file itself has.
 */
export function cfbReadStream(bytes: Uint8Array, name: string): Uint8Array | undefined {
  const header = readHeader(bytes)
  if (!header) return undefined
  const { sectorSize, pieceSize } = header
  const first = Math.max(HEADER, sectorSize)
  const read: ReadSector = (sector) => {
    const start = Math.min(first + sector * sectorSize, bytes.length)
    return bytes.subarray(start, start + sectorSize)
  }
  const table = readTable(header, read)
  if (!table) return undefined
  const readChain = (start: number) =>
    joinBytes([...followChain(start, (sector) => table[sector] ?? SPECIAL)].map(read))

  const entries = readDirectory(readChain(header.directory))
  const entry = entries.find((candidate) => candidate?.name === name)
  if (entry?.type !== STREAM) return undefined
  if (entry.size >= header.largeFrom) return readChain(entry.start).subarray(0, entry.size)

  const pieceTable = numbersOf(readChain(header.pieceTable))
  const pieces = readChain(entries[0]?.start ?? SPECIAL)
  const parts = [...followChain(entry.start, (piece) => pieceTable[piece] ?? SPECIAL)]
  const stream = joinBytes(
    parts.map((piece) => pieces.subarray(piece * pieceSize, (piece + 1) * pieceSize)),
  )
  return stream.length < entry.size ? undefined : stream.subarray(0, entry.size)
}
