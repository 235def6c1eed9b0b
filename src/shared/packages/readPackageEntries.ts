export interface PackageEntry {
  name: Uint8Array
  method: number
  checksum: number
  packed: Uint8Array<ArrayBuffer>
}

const END = 0x06054b50
const END_LENGTH = 22
const LISTED = 0x02014b50
const LISTED_LENGTH = 46
const LOCAL_LENGTH = 30
/** Stands for a number that is found among the extra fields, where some programs put all of them. */
const ELSEWHERE = 0xffffffff
const LONG_NUMBERS = 1

function findEnd(view: DataView): number {
  for (let at = view.byteLength - END_LENGTH; at >= 0; at--)
    if (view.getUint32(at, true) === END) return at
  return -1
}

/** The numbers that an entry keeps among its extra fields, in their order. */
function readLongNumbers(view: DataView, from: number, to: number): number[] {
  for (let at = from; at + 4 <= to;) {
    const end = at + 4 + view.getUint16(at + 2, true)
    if (view.getUint16(at, true) === LONG_NUMBERS && end <= to)
      return Array.from({ length: Math.floor((end - at - 4) / 8) }, (_, index) =>
        Number(view.getBigUint64(at + 4 + index * 8, true)),
      )
    at = end
  }
  return []
}

/** Where its list begins, and what stands before the package, from whose start all places are counted. */
function findList(view: DataView): { end: number; start: number; before: number } | undefined {
  const end = findEnd(view)
  if (end < 0) return undefined
  const told = view.getUint32(end + 16, true)
  return [end - view.getUint32(end + 12, true), told]
    .filter((start) => start >= 0 && start + LISTED_LENGTH <= end)
    .filter((start) => view.getUint32(start, true) === LISTED)
    .map((start) => ({ end, start, before: start - told }))[0]
}

/** What the list at the end of a package names. Nothing for a file that is none. */
export function* readPackageEntries(file: Uint8Array<ArrayBuffer>): Generator<PackageEntry> {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  const list = findList(view)
  if (!list) return
  const { end, start, before } = list
  for (let at = start; at + LISTED_LENGTH <= end;) {
    if (view.getUint32(at, true) !== LISTED) return
    const [nameLength, extraLength, noteLength] = [28, 30, 32].map((offset) =>
      view.getUint16(at + offset, true),
    ) as [number, number, number]
    const nameAt = at + LISTED_LENGTH
    const next = nameAt + nameLength + extraLength + noteLength
    if (next > end) return
    const long = readLongNumbers(view, nameAt + nameLength, next - noteLength)
    const [, size, place] = [24, 20, 42].map((offset) => {
      const number = view.getUint32(at + offset, true)
      return number === ELSEWHERE ? (long.shift() ?? number) : number
    }) as [number, number, number]
    const local = before + place
    if (local < 0 || local + LOCAL_LENGTH > end) return
    const lengths = view.getUint16(local + 26, true) + view.getUint16(local + 28, true)
    const from = local + LOCAL_LENGTH + lengths
    yield {
      name: file.subarray(nameAt, nameAt + nameLength),
      method: view.getUint16(at + 10, true),
      checksum: view.getUint32(at + 16, true),
      packed: file.subarray(from, from + size),
    }
    at = next
  }
}
