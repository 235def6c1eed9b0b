/*
 * Packs files with JSZip, sends them through repackWithin and opens what comes back with JSZip
 * again, so a second reader judges the result. The first table expects equal contents or
 * undefined. Later tests rewrite header fields in the packed bytes, through claim or by hand, to
 * give a package false sizes, a false method or 64-bit numbers.
 */
import JSZip from 'jszip'
import { expect, test } from 'vitest'
import { repackWithin } from './repackWithin'

const LIMITS = { entries: 3, bytes: 3_000_000, markup: 1_000_000 }
const END = 0x06054b50
const LISTED = 0x02014b50
const LOCAL = 0x04034b50

type Files = Record<string, string | Uint8Array>
type Bytes = Uint8Array<ArrayBuffer>

async function pack(files: Files): Promise<Bytes> {
  const zip = new JSZip()
  for (const [name, content] of Object.entries(files)) zip.file(name, content)
  return new Uint8Array(await zip.generateAsync({ type: 'arraybuffer', compression: 'DEFLATE' }))
}

const text = (length: number) => '<'.padEnd(length)
/**
 * Sevens, because repackWithin skips zeros when it looks for the first telling byte; a 7 settles
 * at once that this is no markup.
 */
const picture = (length: number) => new Uint8Array(length).fill(7)

test.each<[string, Files, boolean]>([
  ['an honest document', { 'a.xml': text(900_000), 'b.png': picture(2_000_000) }, true],
  ['a text without end', { 'a.xml': text(1_100_000) }, false],
  ['a text that is no markup', { 'a.xml': 'x'.repeat(1_100_000) }, false],
  ['a text by another name', { 'a.png': `${' '.repeat(200)}${text(1_100_000)}` }, false],
  ['texts that are too much together', { 'a.xml': text(600_000), 'b.xml': text(600_000) }, false],
  ['a picture without end', { 'b.png': picture(3_100_000) }, false],
  ['too many files', { a: '1', b: '1', c: '1', d: '1' }, false],
])('%s', async (_, files, fits) => {
  const sound = await repackWithin(await pack(files), LIMITS)
  expect(sound !== undefined).toBe(fits)
  if (!sound) return
  const { files: found } = await JSZip.loadAsync(sound, { checkCRC32: true })
  for (const [name, content] of Object.entries(files))
    expect(Buffer.from(content).equals(await found[name]!.async('nodebuffer'))).toBe(true)
})

/** Changes what a package says of itself in all places of a kind. */
function claim(file: Bytes, signature: number, offset: number, value: number): Bytes {
  const view = new DataView(file.buffer)
  for (let at = 0; at < file.length - offset - 4; at++)
    if (view.getUint32(at, true) === signature) view.setUint32(at + offset, value, true)
  // The same array, changed in place, so that calls can be nested to alter the list and the local
  // headers together.
  return file
}

// The 70,000 zeros are more than the 65,535 bytes a closing comment can have, so the end record is
// found only by searching further back.
test.each<[string, (file: Bytes) => Bytes]>([
  ['its unpacked size', (file) => claim(claim(file, LISTED, 24, 5), LOCAL, 22, 5)],
  ['its packed size', (file) => claim(claim(file, LISTED, 20, 5), LOCAL, 18, 5)],
  ['the length of its list', (file) => claim(file, END, 12, 0)],
  ['how its files are packed', (file) => claim(file, LISTED, 10, 0)],
  ['where it ends', (file) => new Uint8Array([...file, ...new Uint8Array(70_000)])],
])('no reader unpacks more than fits when a package lies about %s', async (_, lie) => {
  const sound = await repackWithin(lie(await pack({ 'a.xml': text(1_100_000) })), LIMITS)
  if (!sound) return
  const { files } = await JSZip.loadAsync(sound)
  const sizes = Object.values(files).map(async (one) => (await one.async('uint8array')).length)
  for (const size of await Promise.all(sizes)) expect(size).toBeLessThan(1_000_000)
})

test('a package with long numbers, as other programs write them, is read', async () => {
  const file = await pack({ 'a.xml': text(9) })
  const view = new DataView(file.buffer)
  // Start of the single list record: 46 bytes of fixed fields, 5 for the name "a.xml" and the 22
  // of the end record follow from here.
  const list = file.length - 22 - 46 - 5
  const long = new DataView(new ArrayBuffer(28))
  long.setUint16(0, 1, true)
  long.setUint16(2, 24, true)
  // Unpacked size, packed size, place: readPackageEntries takes the long numbers in just this
  // order, one for each field that holds 0xffffffff.
  for (const [index, offset] of [24, 20, 42].entries()) {
    long.setBigUint64(4 + index * 8, BigInt(view.getUint32(list + offset, true)), true)
    view.setUint32(list + offset, 0xffffffff, true)
  }
  view.setUint16(list + 30, 28, true)
  // The 28 extra bytes push the end record back, so the list length must grow to 79 for end minus
  // length to hit the first byte of the list.
  view.setUint32(file.length - 10, 46 + 5 + 28, true)
  const whole = [...file.slice(0, -22), ...new Uint8Array(long.buffer), ...file.slice(-22)]
  const sound = await repackWithin(new Uint8Array(whole), LIMITS)
  expect(await (await JSZip.loadAsync(sound!)).files['a.xml']!.async('string')).toBe(text(9))
})

test('other files come back as they are', async () => {
  const file = new Uint8Array(9)
  // The same object, not a copy: without "PK" at the front it is returned before any entry is
  // read.
  expect(await repackWithin(file, LIMITS)).toBe(file)
})
