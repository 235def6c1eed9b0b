import { read, utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readRows } from './readRows'

const sheet = utils.aoa_to_sheet([['Title'], ['Paid', 1234.5, 46086], [], ['', '', 'end']])
sheet['!merges'] = [{ s: { r: 0, c: 0 }, e: { r: 0, c: 2 } }]
sheet.B2.z = '¥#,##0.00'
sheet.C2.z = 'yyyy"年"m"月"'
const book = utils.book_new(sheet)
const file = write(book, { type: 'array', bookType: 'xlsx' })
const { Sheets, SheetNames } = read(file, { dense: true, cellText: false, cellNF: true })

test('rows have all their cells, also where the file holds none, and values as they are formatted', () => {
  const rows = readRows(Sheets[SheetNames[0]!]!, 0, 4)
  expect(rows[0]).toEqual([{ text: 'Title', columns: 3, rows: 1 }])
  expect(rows.slice(1).map((row) => row.map(({ text }) => text))).toEqual([
    ['Paid', '¥1,234.50', '2026年3月'],
    ['', '', ''],
    ['', '', 'end'],
  ])
})
