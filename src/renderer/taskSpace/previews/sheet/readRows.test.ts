/*
 * Checks the rows that the sheet preview gets, on workbooks written to xlsx and read back, so that
 * gaps, joined cells and formats arrive as a real file gives them.
 */
import { utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readWorkbook } from '../../../../shared/workbook/readWorkbook'
import { readRows } from './readRows'

const sheet = utils.aoa_to_sheet([['Title'], ['Paid', 1234.5, 46086], [], ['', '', 'end']])
// Joins A1 to C1, so the first row must come back as a single cell that spans three columns.
sheet['!merges'] = [{ s: { r: 0, c: 0 }, e: { r: 0, c: 2 } }]
sheet.B2.z = '¥#,##0.00'
sheet.C2.z = 'yyyy"年"m"月"'
const book = utils.book_new(sheet)
const file = write(book, { type: 'array', bookType: 'xlsx' })
const { Sheets, SheetNames } = readWorkbook(new Uint8Array(file))

test('rows have all their cells, also where the file holds none, and values as they are formatted', () => {
  const rows = readRows(Sheets[SheetNames[0]!]!, 0, 4)
  expect(rows[0]).toEqual([{ text: 'Title', columns: 3, rows: 1 }])
  expect(rows.slice(1).map((row) => row.map(({ text }) => text))).toEqual([
    ['Paid', '¥1,234.50', '2026年3月'],
    ['', '', ''],
    ['', '', 'end'],
  ])
})

test('dates of a workbook that counts from 1904 are its own, and durations stay', () => {
  // Counted from 1900, 43,831 is 2020-01-01; counting from 1904 puts it 1,462 days later, on
  // 2024-01-02. The 1.25 is a duration of 30 hours, which the other start must not shift.
  const dated = utils.aoa_to_sheet([[43_831, 1.25, 7]])
  dated.A1.z = 'yyyy-mm-dd'
  dated.B1.z = '[h]:mm'
  const old = utils.book_new(dated)
  old.Workbook = { WBProps: { date1904: true } }
  const written = write(old, { type: 'array', bookType: 'xlsx' })
  const workbook = readWorkbook(new Uint8Array(written))
  const [row] = readRows(workbook.Sheets[workbook.SheetNames[0]!]!, 0, 1)
  expect(row!.map(({ text }) => text)).toEqual(['2024-01-02', '30:00', '7'])
})
