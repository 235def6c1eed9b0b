import { utils, write } from '@e965/xlsx'
import JSZip from 'jszip'
import { expect, test } from 'vitest'
import { cellText } from './cellText'
import { readWorkbook } from './readWorkbook'
import { dataOf } from './sheetData'

const textsOf = (bytes: Uint8Array) => {
  const { SheetNames, Sheets } = readWorkbook(bytes)
  return dataOf(Sheets[SheetNames[0]!]!).map((row) => row.map(cellText))
}

/** With a name and a number, whose markup is changed before it is packed. */
async function makePackage(value: number, written: string, instead: string): Promise<Uint8Array> {
  const sheet = utils.aoa_to_sheet([['name', value]])
  sheet.B1.z = '0.00'
  const file = write(utils.book_new(sheet), { type: 'array', bookType: 'xlsx' })
  const parts = await JSZip.loadAsync(file)
  for (const part of parts.file(/\.xml$/))
    parts.file(part.name, (await part.async('string')).replace(written, instead))
  return parts.generateAsync({ type: 'uint8array' })
}

test('emoji and rare names are read that a script wrote by their numbers', async () => {
  const file = await makePackage(1, '>name<', '>&#134071;&#x1F600;<')
  expect(textsOf(file)).toEqual([['𠮷😀', '1.00']])
})

test.each([
  [31, 46_380, '2026年12月24日'],
  [44, 1234.5, ' ¥1,234.50 '],
])('the format that a workbook names by the number %i alone is known', async (id, value, text) => {
  const file = await makePackage(value, 'numFmtId="2"', `numFmtId="${id}"`)
  expect(textsOf(file)).toEqual([['name', text]])
})

test('a workbook of markup keeps its dates and percentages', () => {
  const cell = (style: string, type: string, value: string) =>
    `<Cell ss:StyleID="${style}"><Data ss:Type="${type}">${value}</Data></Cell>`
  const style = (format: string) =>
    `<Style ss:ID="${format}"><NumberFormat ss:Format="${format}"/></Style>`
  const markup =
    '<?xml version="1.0"?><Workbook xmlns="urn:schemas-microsoft-com:office:spreadsheet" xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet">' +
    `<Styles>${style('Short Date')}${style('Percent')}</Styles><Worksheet ss:Name="A"><Table><Row>` +
    cell('Short Date', 'DateTime', '2026-09-01T00:00:00.000') +
    cell('Percent', 'Number', '0.256') +
    '</Row></Table></Worksheet></Workbook>'
  expect(textsOf(new TextEncoder().encode(markup))).toEqual([['2026/9/1', '25.60%']])
})

test.each([
  ['that of Chinese Windows, as school systems write it', undefined, 'c0eec3f7', '李明'],
  ['the same, though the file names another', 1252, 'c0eec3f7', '李明'],
  ['that of Western Windows', 1252, '64e9636f722080', 'décor €'],
  ['the one that the file names', 950, 'b35dad70', '設計'],
])('texts of the oldest format are read in %s', (_which, page, written, text) => {
  const part = (type: number, ...content: Buffer[]) => {
    const bytes = Buffer.concat(content)
    return Buffer.concat([Buffer.from(Uint16Array.of(type, bytes.length).buffer), bytes])
  }
  const words = (...numbers: number[]) => Buffer.from(Uint16Array.from(numbers).buffer)
  const name = Buffer.from(written, 'hex')
  const file = [
    part(0x809, words(0, 0x10, 0, 0)),
    ...(page ? [part(0x42, words(page))] : []),
    part(0x204, words(0, 0, 0, name.length), name),
    part(0x0a),
  ]
  expect(textsOf(Buffer.concat(file))).toEqual([[text]])
})
