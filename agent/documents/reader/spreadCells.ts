import { eachElement } from '../../../src/shared/word/eachElement'

/** What the reader makes of a document, before it is written. */
interface Element {
  type: string
  value?: string
  children?: Element[]
  colSpan?: number
  rowSpan?: number
}

interface Place {
  cell: Element
  /** Of a cell that begins further left. */
  isBeside?: boolean
}

/** As many as a table of Word can have. */
const MAX_COLUMNS = 63
/** Enough to tell which cell it is. */
const MAX_REPEATED = 30
/** Whoever adds them up must count them once. Nobody adds up years. */
const AMOUNT_RE = /^(?!(?:19|20)\d\d$)[^\p{L}\d]*\d[\d,]*(?:\.\d+)?\s*(?:%|[百千万亿]*元?)$/u

/**
 * Puts an empty cell where a row begins further right. Bookmarks go, since the reader forgets which cells
 * are joined when it meets one between them.
 */
export const markGaps = (markup: string): string =>
  eachElement(markup, 'w:trPr', (properties) =>
    properties.replace(
      /^[^]*<w:gridBefore\s+w:val="([1-9]\d*)"[^]*$/,
      '$&<w:tc><w:tcPr><w:gridSpan w:val="$1"/></w:tcPr><w:p/></w:tc>',
    ),
  ).replace(/<w:bookmarkStart\s[^<>]*>/g, '')

const textOf = ({ type, value = '', children = [] }: Element): string =>
  value + children.map(textOf).join('') + (/^(?:break|paragraph|tab)$/.test(type) ? ' ' : '')

const cellOf = (value: string): Element => ({
  type: 'tableCell',
  colSpan: 1,
  rowSpan: 1,
  children: [{ type: 'text', value }],
})

/** The cells of each row by their columns, of which joined ones take several. */
function layOut(rows: Element[]): Place[][] {
  const places = rows.map((): Place[] => [])
  for (const [index, { children = [] }] of rows.entries()) {
    let column = 0
    for (const cell of children) {
      while (places[index]![column]) column++
      const { colSpan = 1, rowSpan = 1 } = cell
      const text = textOf(cell).trim()
      const isShort = text.length <= MAX_REPEATED
      // The first column numbers the rows.
      const isAmount = column > 0 && AMOUNT_RE.test(text)
      const shown = isAmount ? `(joined: ${text})` : text
      const below = cellOf(isShort ? shown : `${text.slice(0, MAX_REPEATED)}…`)
      const beside = cellOf(isShort ? shown : '')
      for (const row of places.slice(index, index + rowSpan)) {
        row[column] = { cell: below }
        for (let at = 1; at < Math.min(colSpan, MAX_COLUMNS); at++)
          row[column + at] = { cell: beside, isBeside: true }
      }
      places[index]![column] = { cell }
    }
  }
  return places.map((row) => Array.from(row, (place) => place ?? { cell: cellOf('') }))
}

function spreadRows(rows: Element[]): Element[] {
  const places = layOut(rows)
  const count = places.reduce((most, row) => Math.max(most, row.length), 0)
  // Each row of a form is cut up in its own way.
  const hasColumns = places.some((row) => row.length === count && !row.some((it) => it.isBeside))
  return rows.map((row, index) => {
    const isHeading = places[index]!.slice(1).every(({ isBeside }) => isBeside)
    const shown = places[index]!.filter(({ isBeside }) => !isBeside || (hasColumns && !isHeading))
    return { ...row, children: shown.map(({ cell }) => cell) }
  })
}

/**
 * Has a cell that was joined from several stand in each of their places, so that all others stand in their
 * own columns, and no hour of a long lesson seems free.
 */
export function spreadCells(element: Element): Element {
  if (!element.children) return element
  const children = element.children.map(spreadCells)
  return { ...element, children: element.type === 'table' ? spreadRows(children) : children }
}
