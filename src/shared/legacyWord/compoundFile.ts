const HEADER = 512
const ENTRY = 128
/** From here on, a number ends a chain or marks a free place. */
const SPECIAL = 0xfffffffa
const STREAM = 2

interface Entry {
  name: string
  type: number
  start: number
  size: number
}

function join(parts: Uint8Array[]): Uint8Array {
  const joined = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let position = 0
  for (const part of parts) {
    joined.set(part, position)
    position += part.length
  }
  return joined
}

function* followChain(start: number, next: (sector: number) => number): Generator<number> {
  const visited = new Set<number>()
  for (let sector = start; sector < SPECIAL && !visited.has(sector); sector = next(sector)) {
    visited.add(sector)
    yield sector
  }
}

const numbersOf = (bytes: Uint8Array): number[] => {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  return Array.from({ length: bytes.length >> 2 }, (_, index) => view.getUint32(index * 4, true))
}

function readEntry(bytes: Uint8Array): Entry | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, ENTRY)
  const length = view.getUint16(0x40, true)
  if (length < 2 || length > 64) return undefined
  return {
    name: new TextDecoder('utf-16le').decode(bytes.subarray(0, length - 2)),
    type: view.getUint8(0x42),
    start: view.getUint32(0x74, true),
    size: view.getUint32(0x78, true),
  }
}

/**
 * Reads one named stream out of a file that holds many, as older Office programs wrote them. Nothing
 * that the file claims makes it take more memory than the file itself has.
 */
export function cfbReadStream(bytes: Uint8Array, name: string): Uint8Array | undefined {
  if (bytes.length < HEADER) return undefined
  const header = new DataView(bytes.buffer, bytes.byteOffset, HEADER)
  const sectorSize = 2 ** header.getUint16(0x1e, true)
  const miniSize = 2 ** header.getUint16(0x20, true)
  if (sectorSize < 128 || sectorSize > 4096 || miniSize < 32 || miniSize > 4096) return undefined

  const first = Math.max(HEADER, sectorSize)
  const sector = (number: number) => {
    const start = first + number * sectorSize
    return bytes.subarray(Math.min(start, bytes.length), Math.min(start + sectorSize, bytes.length))
  }
  const isWhole = (number: number) => sector(number).length === sectorSize

  const fatSectors = new Set(
    numbersOf(bytes.subarray(0x4c, HEADER)).filter((number) => number < SPECIAL),
  )
  const difatNext = (number: number) => numbersOf(sector(number)).at(-1) ?? SPECIAL
  for (const number of followChain(header.getUint32(0x44, true), difatNext)) {
    if (!isWhole(number)) return undefined
    for (const listed of numbersOf(sector(number)).slice(0, -1))
      if (listed < SPECIAL) fatSectors.add(listed)
  }
  const listedFat = [...fatSectors].slice(0, header.getUint32(0x2c, true))
  if (listedFat.length === 0 || !listedFat.every(isWhole)) return undefined
  const fat = listedFat.flatMap((number) => numbersOf(sector(number)))

  const readChain = (start: number) =>
    join([...followChain(start, (number) => fat[number] ?? SPECIAL)].map(sector))

  const directory = readChain(header.getUint32(0x30, true))
  const entries: (Entry | undefined)[] = []
  for (let at = 0; at + ENTRY <= directory.length; at += ENTRY)
    entries.push(readEntry(directory.subarray(at, at + ENTRY)))
  const entry = entries.find((candidate) => candidate?.name === name)
  if (entry?.type !== STREAM) return undefined
  if (entry.size >= header.getUint32(0x38, true))
    return readChain(entry.start).subarray(0, entry.size)

  const miniFat = numbersOf(readChain(header.getUint32(0x3c, true)))
  const miniStream = readChain(entries[0]?.start ?? SPECIAL)
  const parts = [...followChain(entry.start, (number) => miniFat[number] ?? SPECIAL)].map(
    (number) => miniStream.subarray(number * miniSize, (number + 1) * miniSize),
  )
  const stream = join(parts)
  return stream.length < entry.size ? undefined : stream.subarray(0, entry.size)
}
