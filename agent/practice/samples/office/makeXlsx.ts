/*
 * Builds a workbook package from sheet names and their rows. The position of a name gives the
 * number in its part name, sheet id and relationship id, which ties the three together.
 */
import { OFFICE, XML, contentTypes, escapeXml, pack, relationships } from './openXml'

const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'

type Cell = string | number

/**
 * Strings stand inside their cells, which spares the package a shared string table.
 */
const toCell = (cell: Cell) =>
  typeof cell === 'number'
    ? `<c><v>${cell}</v></c>`
    : `<c t="inlineStr"><is><t>${escapeXml(cell)}</t></is></c>`

/**
 * Rows and cells carry no references, so their order alone places them. `lastRow` goes in as raw
 * markup.
 */
const toSheet = (rows: Cell[][], lastRow: string) =>
  `${XML}<worksheet xmlns="${MAIN}"><sheetData>${rows
    .map((row) => `<row>${row.map(toCell).join('')}</row>`)
    .join('')}${lastRow}</sheetData></worksheet>`

/** @param lastRow in the format's own language, for each sheet */
export function makeXlsx(sheets: Record<string, Cell[][]>, lastRow = ''): Promise<Buffer> {
  const names = Object.keys(sheets)
  // Relative to `xl/`, as the workbook's relationships expect; package-wide names put that folder
  // in front.
  const parts = names.map((_, index) => `worksheets/sheet${index + 1}.xml`)
  const entries = names.map(
    (name, index) =>
      `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`,
  )
  return pack({
    '[Content_Types].xml': contentTypes({
      'xl/workbook.xml': 'spreadsheetml.sheet.main',
      ...Object.fromEntries(parts.map((part) => [`xl/${part}`, 'spreadsheetml.worksheet'])),
    }),
    '_rels/.rels': relationships([['officeDocument', 'xl/workbook.xml']]),
    'xl/workbook.xml': `${XML}<workbook xmlns="${MAIN}" xmlns:r="${OFFICE}"><sheets>${entries.join('')}</sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relationships(parts.map((part) => ['worksheet', part])),
    ...Object.fromEntries(
      parts.map((part, index) => [`xl/${part}`, toSheet(sheets[names[index]!]!, lastRow)]),
    ),
  })
}
