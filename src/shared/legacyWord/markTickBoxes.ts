import { cfbReadStream } from './compoundFile'

/** In the text, all boxes are the same sign. It makes room for one that tells how they are. */
const BOX = 1
const EMPTY = 2
const TICKED = 3
export const BOXES: Record<string, string> = { '\x01': 'FORMCHECKBOX', '\x02': '☐', '\x03': '☒' }

const PAGE = 512
/** Before the place of what else belongs to a sign, among how it looks. */
const MORE = 0x6a03
/** Boxes that nobody has touched are as their form had them. */
const UNTOUCHED = 25

// Beyond the end there is nothing, since the numbers of a damaged file lead anywhere.
const shortAt = (bytes: Uint8Array, at: number) => (bytes[at] ?? 0) + (bytes[at + 1] ?? 0) * 0x100
const longAt = (bytes: Uint8Array, at: number) =>
  shortAt(bytes, at) + shortAt(bytes, at + 2) * 0x10000

/** Undefined for what is no box. */
function readBox(data: Uint8Array, at: number): number | undefined {
  const kind = shortAt(data, at + 0x48)
  if (longAt(data, at + 0x44) !== 0xffffffff || (kind & 3) !== 1) return undefined
  const state = (kind >> 2) & 0x1f
  const name = at + 0x4e
  const isTicked = state === UNTOUCHED ? shortAt(data, name + 4 + shortAt(data, name) * 2) : state
  return isTicked ? TICKED : EMPTY
}

/** The pages that say how the text looks. */
function findPages(document: Uint8Array, table: Uint8Array): Set<number> {
  const start = longAt(document, 0xfa)
  const length = longAt(document, 0xfe)
  const numbers = table.subarray(start + (length + 4) / 2, start + length)
  const count = numbers.length >> 2
  return new Set(Array.from({ length: count }, (_, index) => longAt(numbers, index * 4) & 0x3fffff))
}

/** Has the text say which boxes of a form are ticked. */
export function markTickBoxes(file: Uint8Array, document: Uint8Array, table: Uint8Array): void {
  const data = cfbReadStream(file, 'Data')
  if (!data) return
  for (const number of findPages(document, table)) {
    const page = document.subarray(number * PAGE, (number + 1) * PAGE)
    const count = page[PAGE - 1] ?? 0
    for (let run = 0; run < count; run++) {
      const place = longAt(page, run * 4)
      if (document[place] !== BOX) continue
      const looks = page[(count + 1) * 4 + run]! * 2
      const end = looks + page[looks]!
      for (let at = looks + 1; at < end; at++)
        if (shortAt(page, at) === MORE) document[place] = readBox(data, longAt(page, at + 2)) ?? BOX
    }
  }
}
