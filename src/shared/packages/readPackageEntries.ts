interface PackageEntry {
  name: string
  method: number
  packed: Uint8Array<ArrayBuffer>
}

const END = 0x06054b50
const END_LENGTH = 22
const LISTED = 0x02014b50
const LISTED_LENGTH = 46
const LOCAL_LENGTH = 30

function findEnd(view: DataView): number {
  const lowest = Math.max(0, view.byteLength - END_LENGTH - 0xffff)
  for (let at = view.byteLength - END_LENGTH; at >= lowest; at--)
    if (view.getUint32(at, true) === END) return at
  return -1
}

/** What the list at the end of a package names. Nothing for a file that is none. */
export function* readPackageEntries(file: Uint8Array<ArrayBuffer>): Generator<PackageEntry> {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  const end = findEnd(view)
  if (end < 0) return
  const start = end - view.getUint32(end + 12, true)
  // Something may stand before the package, from whose start all places are counted.
  const before = start - view.getUint32(end + 16, true)
  for (let at = start; at >= 0 && at + LISTED_LENGTH <= end;) {
    if (view.getUint32(at, true) !== LISTED) return
    const [nameLength, extraLength, noteLength] = [28, 30, 32].map((offset) =>
      view.getUint16(at + offset, true),
    ) as [number, number, number]
    const nameAt = at + LISTED_LENGTH
    const local = before + view.getUint32(at + 42, true)
    if (local < 0 || local + LOCAL_LENGTH > end) return
    const lengths = view.getUint16(local + 26, true) + view.getUint16(local + 28, true)
    const from = local + LOCAL_LENGTH + lengths
    yield {
      name: new TextDecoder().decode(file.subarray(nameAt, nameAt + nameLength)),
      method: view.getUint16(at + 10, true),
      packed: file.subarray(from, from + view.getUint32(at + 20, true)),
    }
    at = nameAt + nameLength + extraLength + noteLength
  }
}
