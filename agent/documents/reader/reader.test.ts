import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { makeXlsx } from '../../practice/samples/office/makeXlsx'
import { oldText } from './oldText'
import { pdfText } from './pdfText'
import { sheetText } from './sheetText'

test('a workbook tells formulas that nobody has calculated', async () => {
  const file = await makeXlsx({ Sum: [['Price', 2]] }, '<row><c><f>B1*3</f></c></row>')
  expect(sheetText(file)).toBe('# Sum\n1: Price | 2\n2: =B1*3')
})

test('a Chinese table by the name of a workbook can be read', () => {
  const file = new URL('../../../tests/samples/recorded/gbk.csv', import.meta.url)
  expect(sheetText(readFileSync(file))).toContain('色彩构成')
})

test('a document that is RTF inside is read without its marks', () => {
  expect(oldText(Buffer.from('{\\rtf1{\\info x}\\b Plan\\par}'), '.docx')).toBe('Plan')
})

const FORM = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R 5 0 R]>>>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[4 0 R 5 0 R]>>endobj
4 0 obj<</Subtype/Widget/FT/Tx/T(Name)/V(Ann Lee)/Rect[0 0 100 20]>>endobj
5 0 obj<</Subtype/Widget/FT/Tx/T(Empty)/Rect[0 40 100 60]>>endobj
trailer<</Root 1 0 R>>`

test('what was filled into a form is part of it', async () => {
  expect(await pdfText(new TextEncoder().encode(FORM))).toBe('# Page 1\n\nName: Ann Lee')
})
