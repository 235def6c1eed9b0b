/*
 * Checks the text reader against Word files built in memory. `makeDoc` lays out a header, the
 * pieces' bytes and the table that lists them, has `writeBoxes` add the states of form boxes when
 * asked, and packs all as streams of one container. Sound files must give an exact text, while
 * lying or damaged ones mostly need only stay below a length.
 */
import { CFB } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { cfbReadStream } from './compoundFile'
import { extractWordDocText } from './extractWordDocText'

const PLACE = 0x200

interface Piece {
  text: string
  isWide: boolean
  /** What it claims in place of its text: the file from its beginning. */
  length?: number
}

/** Says of each box that stands in the text where in a further stream its state lies. */
function writeBoxes(document: Buffer, text: Buffer, states: number[]): Buffer {
  // A view into the document, so the filler must be at least `PLACE` bytes or the page has no
  // room.
  const page = document.subarray(PLACE, PLACE * 2)
  const data = Buffer.alloc(states.length * 0x60)
  page.writeUInt8(states.length, PLACE - 1)
  let place = -1
  for (const [index, state] of states.entries()) {
    place = text.indexOf(1, place + 1)
    const looks = 0x100 + index * 8
    page.writeUInt32LE(document.length + place, index * 4)
    // The reader doubles this byte, so `looks` must be even: 0x108 is kept as 0x84.
    page.writeUInt8(looks / 2, (states.length + 1) * 4 + index)
    // 6 counts what follows: two bytes of mark, four of the place in Data. Only the lowest of
    // those four is written, which is enough for three boxes (2 * 0x60 = 192).
    page.set([6, 0x03, 0x6a, index * 0x60], looks)
    data.writeUInt32LE(0xffffffff, index * 0x60 + 0x44)
    data.writeUInt16LE(1 + state * 4, index * 0x60 + 0x48)
    // Ticked as long as nobody touches it.
    data.writeUInt16LE(1, index * 0x60 + 0x52)
  }
  return data
}

/** A document of such pieces, as Word 97 laid them out. */
function makeDoc(pieces: Piece[], fillerSize = 0, boxes?: number[]): Uint8Array {
  const body = pieces.map(({ text, isWide }) => Buffer.from(text, isWide ? 'utf16le' : 'latin1'))
  const document = Buffer.alloc(PLACE + fillerSize)
  const list = 5 + (pieces.length + 1) * 4 + pieces.length * 8
  const table = Buffer.alloc(list + 12)
  document.writeUInt16LE(0xa5ec, 0)
  document.writeUInt16LE(0x200, 0xa)
  document.writeUInt32LE(0, 0x1a2)
  document.writeUInt32LE(list, 0x1a6)
  table.writeUInt8(2, 0)
  table.writeUInt32LE(list - 5, 1)
  let characters = 0
  let place = document.length
  for (const [index, { text, isWide, length }] of pieces.entries()) {
    table.writeUInt32LE((characters += length ?? text.length), 5 + (index + 1) * 4)
    const from = length ? 0 : place
    // A narrow place is doubled and flagged: 512 becomes 0x40000400, which the reader masks and
    // halves again.
    const fc = isWide ? from : (from * 2 + 0x40000000) >>> 0
    table.writeUInt32LE(fc, 5 + (pieces.length + 1) * 4 + index * 8 + 2)
    place += body[index]!.length
  }
  const file = CFB.utils.cfb_new()
  if (boxes) {
    document.writeUInt32LE(list, 0xfa)
    document.writeUInt32LE(12, 0xfe)
    table.writeUInt32LE(1, list + 8)
    CFB.utils.cfb_add(file, '/Data', writeBoxes(document, Buffer.concat(body), boxes))
  }
  // `Buffer.concat` copies the document, so the boxes must be written before this.
  CFB.utils.cfb_add(file, '/WordDocument', Buffer.concat([document, ...body]))
  CFB.utils.cfb_add(file, '/1Table', table)
  return new Uint8Array(CFB.write(file, { type: 'buffer' }) as Buffer)
}

const pieces = [
  { text: 'Caf\xe9\rA\x07B\x0c', isWide: false },
  { text: '设计\x13', isWide: true },
]

// Without filler the document is a small stream, kept in pieces; with 20,000 bytes it is a large
// one.
test.each([0, 20_000])('reads narrow and wide pieces, with %i bytes before them', (filler) => {
  expect(extractWordDocText(makeDoc(pieces, filler))).toBe('Café\nA\tB设计')
})

test('fields show what they say, not what they are made of, wherever pieces end', () => {
  const link = '\x13 HYPERLINK "a" \x14Site\x15'
  const parts = [`Page \x13 PA`, `GE \x147\x15, ${link}, \x13 eq \\f(1,2)\x15`]
  const file = makeDoc(parts.map((text) => ({ text, isWide: true })))
  expect(extractWordDocText(file)).toBe('Page 7, Site, 1/2')
})

test('boxes of a form show whether they are ticked', () => {
  const box = '\x13 FORMCHECKBOX \x01\x14\x15'
  const text = `${box}A ${box}B ${box}C \x13 MACROBUTTON Tick □\x15D \x13 FORMDROPDOWN \x01\x14\x15`
  // The cut at 30 falls inside the second FORMCHECKBOX, so signs are found in both widths. State
  // 25 falls back on the form's own setting, here ticked.
  const file = makeDoc(
    [
      { text: text.slice(0, 30), isWide: false },
      { text: text.slice(30), isWide: true },
    ],
    PLACE,
    [0, 1, 25],
  )
  expect(extractWordDocText(file)).toBe('☐A ☒B ☒C □D FORMDROPDOWN ')
})

/** Many minutes of work for whoever reads them all. */
test('pieces that claim the same marks over and over end soon', () => {
  // Positions swing between 900,000 and 0: negative lengths are skipped, the others reread the
  // same bytes until 12 of them pass the limit of 10,000,000 characters.
  const claims = Array.from({ length: 400_000 }, (_, index) => (index % 2 ? -900_000 : 900_000))
  const file = makeDoc(
    claims.map((length) => ({ text: '', isWide: false, length })),
    900_000,
  )
  expect(extractWordDocText(file).length).toBeLessThan(1_000)
})

test('a damaged file gives no text, and never takes more than it has', () => {
  const sound = makeDoc(pieces, 5_000)
  for (let at = 0; at < sound.length; at += 7) {
    const damaged = sound.slice()
    damaged.fill(0xff, at, at + 5)
    // Damage to the filler can leave the text readable, so only its length is bounded.
    expect(extractWordDocText(damaged).length).toBeLessThan(sound.length)
  }
  expect(cfbReadStream(sound.subarray(0, 700), 'WordDocument')?.length ?? 0).toBeLessThan(700)
  expect(extractWordDocText(new Uint8Array(600))).toBe('')
})
