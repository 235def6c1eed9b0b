import { readFileSync } from 'node:fs'
import JSZip from 'jszip'
import { expect, test } from 'vitest'
import { makeDocx } from '../../practice/samples/office/makeDocx'
import { makeXlsx } from '../../practice/samples/office/makeXlsx'
import { oldText } from './oldText'
import { pdfText } from './pdfText'
import { sheetText } from './sheetText'
import { wordText } from './wordText'

test('a workbook tells formulas that nobody has calculated', async () => {
  const file = await makeXlsx({ Sum: [['Price', 2]] }, '<row><c><f>B1*3</f></c></row>')
  expect(sheetText(file)).toBe('# Sum\n1: Price | 2\n2: =B1*3')
})

test('a Chinese table by the name of a workbook can be read', () => {
  const file = new URL('../../../tests/samples/recorded/gbk.csv', import.meta.url)
  expect(sheetText(readFileSync(file))).toContain('色彩构成')
})

test('numbers of a text by the name of a workbook stay as they are written', () => {
  const exported = 'No\tID\tMark\n00123\t110101199003071234\t1.50'
  expect(sheetText(Buffer.from(exported))).toBe(
    '# Sheet1\n1: No | ID | Mark\n2: 00123 | 110101199003071234 | 1.50',
  )
})

test('a workbook tells which cells are joined, so that no hour of a long lesson seems free', () => {
  const timetable =
    '<table><tr><td>1</td><td rowspan="2">Drawing</td></tr><tr><td>2</td></tr></table>'
  expect(sheetText(Buffer.from(timetable))).toBe(
    '# Sheet1\n1: 1 | Drawing\n2: 2\nJoined cells: B1:B2',
  )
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

const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`
const control = (content: string) =>
  `<w:sdt><w:sdtPr><w:alias w:val="x"/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`
const cell = (text: string, joined = '') =>
  `<w:tc><w:tcPr>${joined}</w:tcPr><w:p>${run(text)}</w:p></w:tc>`
const row = (...cells: string[]) => `<w:tr>${cells.join('')}</w:tr>`
const wide = (count: number) => `<w:gridSpan w:val="${count}"/>`
const BEGIN = '<w:vMerge w:val="restart"/>'
const GOES_ON = '<w:vMerge/>'
const LONG = 'Composition in the studio, with Ann'
const box = (state: string) =>
  `<w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:checkBox><w:default w:val="0"/>${state}</w:checkBox></w:ffData></w:fldChar></w:r>` +
  '<w:r><w:instrText> FORMCHECKBOX </w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>'
const formula = (content: string) =>
  `<m:oMath xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math">${content}</m:oMath>`
const term = (name: string, text: string) => `<m:${name}><m:r><m:t>${text}</m:t></m:r></m:${name}>`

test.each([
  [
    'content controls around cells and rows',
    `<w:tbl>${control(`<w:tr>${cell('Name')}${control(cell('Ann'))}${cell('3')}</w:tr>`)}</w:tbl>`,
    'Name | Ann | 3',
  ],
  [
    'joined cells in each of their places, so that no lesson stands on another day',
    `<w:tbl>${[
      row(cell('Autumn', wide(4))),
      row(...['', 'Mon', 'Tue', 'Wed'].map((day) => cell(day))),
      row(cell('9'), cell('Drawing', BEGIN), cell('Maths'), cell(LONG, BEGIN)),
      row(
        '<w:bookmarkStart w:id="0" w:name="a"/>',
        cell('10'),
        cell('', GOES_ON),
        cell('Art'),
        cell('', GOES_ON),
      ),
      row(cell('11'), cell('Trip', wide(2)), cell('')),
      row('<w:trPr><w:gridBefore w:val="2"/></w:trPr>', cell('Choir'), cell('Club')),
    ].join('')}</w:tbl>`,
    [
      'Autumn',
      ' | Mon | Tue | Wed',
      `9 | Drawing | Maths | ${LONG}`,
      '10 | Drawing | Art | Composition in the studio, wit…',
      '11 | Trip | Trip | ',
      ' |  | Choir | Club',
    ].join('\n'),
  ],
  [
    'an amount for several rows once, so that it is added up once',
    `<w:tbl>${[
      row(cell('1', BEGIN), cell('Cups'), cell('2026', BEGIN), cell('¥5,000', BEGIN)),
      row(cell('', GOES_ON), cell('Jugs'), cell('', GOES_ON), cell('', GOES_ON)),
    ].join('')}</w:tbl>`,
    '1 | Cups | 2026 | ¥5,000\n1 | Jugs | 2026 | (joined: ¥5,000)',
  ],
  [
    'the joined cells of a form once in each row, which has no columns',
    `<w:tbl>${row(cell('Name'), cell('Ann', wide(2)), cell('Photo', BEGIN))}${row(cell('Home', wide(2)), cell('York'), cell('', GOES_ON))}</w:tbl>`,
    'Name | Ann | Photo\nHome | York | Photo',
  ],
  [
    'boxes of older forms',
    `<w:p>${box('<w:checked/>')}${run('Yes')}${box('')}${run('No')}</w:p>`,
    '☒Yes☐No',
  ],
  [
    'ticks from a font of signs',
    '<w:p><w:r><w:sym w:font="Wingdings 2" w:char="F052"/></w:r></w:p>',
    '☑',
  ],
  [
    'a word with a phonetic guide',
    `<w:p><w:r><w:ruby><w:rubyPr/><w:rt>${run('chuáng')}</w:rt><w:rubyBase>${run('床')}</w:rubyBase></w:ruby></w:r>${run('前')}</w:p>`,
    '床(chuáng)前',
  ],
  [
    'the number of a caption',
    `<w:p>${run('Figure ')}<w:fldSimple w:instr="SEQ Figure">${run('7')}</w:fldSimple></w:p>`,
    'Figure 7',
  ],
  ...[
    ['eq \\f(1,\\r(2))', '1/√2'],
    ['eq \\o\\ac(○,3)', '③'],
    ['EQ \\* jc2 \\* "Font:A" \\o\\ad(\\s\\up 9(chūn),春)', '春(chūn)'],
  ].map(([code, text]) => [
    `signs that are placed by "${code}"`,
    `<w:p><w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>${code}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r></w:p>`,
    text!,
  ]),
  [
    'moved text, where it is now',
    `<w:p><w:moveFrom>${run('Moved')}</w:moveFrom>${run('A ')}<w:moveTo>${run('Moved')}</w:moveTo></w:p>`,
    'A Moved',
  ],
  [
    'formulas',
    `<w:p>${formula(
      `<m:f>${term('num', 'a')}${term('den', '2')}</m:f><m:d><m:dPr><m:endChr m:val="]"/></m:dPr>${term('e', 'x')}</m:d>` +
        `<m:sSubSup>${term('e', 'y')}${term('sub', '1')}${term('sup', '2')}</m:sSubSup>`,
    )}</w:p>`,
    String.raw`$\frac{a}{2}(x]y_{1}^{2}$`,
  ],
])('the text of a document holds %s', async (_what, body, text) => {
  expect(await wordText(await makeDocx(body))).toBe(`${text}\na link`)
})

test('the text of a document holds the numbers of its charts, and what stands on every page', async () => {
  const chart = '<w:drawing><c:chart xmlns:c="c" r:id="rId9"/></w:drawing>'
  const file = await JSZip.loadAsync(await makeDocx(`<w:p><w:r>${chart}</w:r></w:p>`))
  const links = 'word/_rels/document.xml.rels'
  const given = await file.file(links)!.async('string')
  const link = '<Relationship Id="rId9" Type="chart" Target="/word/charts/chart1.xml"/>'
  file.file(links, given.replace('</Relationships>', `${link}$&`))
  const point = (index: number, value: string) => `<c:pt idx="${index}"><c:v>${value}</c:v></c:pt>`
  file.file(
    'word/charts/chart1.xml',
    `<c:chart><a:p><a:t>Sales</a:t></a:p><c:ser><c:tx>${point(0, 'Cups')}</c:tx>` +
      `<c:cat>${point(0, 'May')}${point(1, 'June')}</c:cat><c:val>${point(1, '7')}</c:val></c:ser></c:chart>`,
  )
  for (const name of ['header1', 'header2'])
    file.file(`word/${name}.xml`, `<w:hdr><w:p>${run('Form ')}${run('A-7')}</w:p></w:hdr>`)
  const text = await wordText(await file.generateAsync({ type: 'uint8array' }))
  expect(text).toBe('[Sales; Cups: June 7]\na link\n\nHeader: Form A-7')
})
