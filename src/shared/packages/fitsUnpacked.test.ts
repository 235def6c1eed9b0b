/*
 * Builds packages in memory with JSZip and compares the yes or no of fitsUnpacked with what each
 * case expects. The files are runs of zero bytes, given by name and length, which deflate to a
 * fraction of their size. Beside the table, one test alters the size fields and one passes bytes
 * that form no package.
 */
import JSZip from 'jszip'
import { expect, test } from 'vitest'
import { fitsUnpacked } from './fitsUnpacked'

const LIMITS = { entries: 3, bytes: 3_000_000, markup: 1_000_000 }

async function pack(files: Record<string, number>): Promise<Uint8Array<ArrayBuffer>> {
  const zip = new JSZip()
  for (const [name, size] of Object.entries(files)) zip.file(name, new Uint8Array(size))
  const packed = await zip.generateAsync({ type: 'uint8array', compression: 'DEFLATE' })
  return new Uint8Array(packed)
}

test.each<[string, Record<string, number>, boolean]>([
  ['an honest document', { 'a.xml': 900_000, 'b.png': 2_000_000 }, true],
  ['a text without end', { 'a.xml': 1_100_000 }, false],
  ['texts that are too much together', { 'a.xml': 600_000, 'b.xml': 600_000 }, false],
  ['a picture without end', { 'b.png': 3_100_000 }, false],
  ['too many files', { a: 1, b: 1, c: 1, d: 1 }, false],
])('%s', async (_, files, fits) => {
  const file = await pack(files)
  expect(await fitsUnpacked(file, LIMITS)).toBe(fits)
  // The 99 bytes in front shift everything, while the places inside still count from the package's
  // own start; readPackageEntries has to find that difference.
  const prefixed = new Uint8Array([...new Uint8Array(99), ...file])
  expect(await fitsUnpacked(prefixed, LIMITS)).toBe(fits)
})

test('what a package says of its sizes is not believed', async () => {
  const file = await pack({ 'a.xml': 1_100_000 })
  const view = new DataView(file.buffer)
  for (let at = 0; at < file.length - 46; at++) {
    // The unpacked size stands 24 bytes into a list record and 22 into a local header; both now
    // claim 5, while the packed data stays.
    if (view.getUint32(at, true) === 0x02014b50) view.setUint32(at + 24, 5, true)
    if (view.getUint32(at, true) === 0x04034b50) view.setUint32(at + 22, 5, true)
  }
  expect(await fitsUnpacked(file, LIMITS)).toBe(false)
})

test('other files are nothing to unpack', async () => {
  expect(await fitsUnpacked(new Uint8Array(9), LIMITS)).toBe(true)
})
