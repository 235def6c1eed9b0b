import { element } from '../../../ui/element'
import { notice } from '../frame/states'
import type { Cell, Row } from './messages'
import type { Workbook } from './openWorkbook'

const ROW_HEIGHT = 27
const CHARACTER_WIDTH = 7.5
const NUMBER_WIDTH = 52
const BLOCK_ROWS = 100
const BLOCK_CELLS = 5_000
const MARGIN = '800px 0px'

/** "A" to "Z", then "AA" and so on. */
export const columnName = (index: number): string =>
  (index >= 26 ? columnName(Math.floor(index / 26) - 1) : '') +
  String.fromCharCode(65 + (index % 26))

function drawCell({ text, isNumber, columns, rows }: Cell): HTMLElement {
  const spans = { colspan: columns?.toString(), rowspan: rows?.toString() }
  const title = text.length > 8 ? text : undefined
  return element('td', isNumber ? 'is-number' : '', { ...spans, title }, text)
}

const drawColumns = (widths: number[]) =>
  element(
    'colgroup',
    '',
    {},
    ...[NUMBER_WIDTH, ...widths.map((width) => Math.round(width * CHARACTER_WIDTH))].map((width) =>
      element('col', '', { style: `width: ${width}px` }),
    ),
  )

const rowHeader = (number: number) => element('th', '', { scope: 'row' }, String(number))

function drawRow(cells: Row, number: number): HTMLElement {
  return element('tr', '', {}, rowHeader(number), ...cells.map(([, cell]) => drawCell(cell)))
}

/** One sheet. Its rows are drawn as they come into view, and let go when they have left it. */
export function createSheetPanel(book: Workbook, index: number): HTMLElement {
  const { rows, widths } = book.sheets[index]!
  if (rows === 0) return notice('table_chart', '该工作表为空')
  const width = NUMBER_WIDTH + widths.reduce((sum, it) => sum + Math.round(it * CHARACTER_WIDTH), 0)
  const size = Math.max(1, Math.min(BLOCK_ROWS, Math.floor(BLOCK_CELLS / widths.length)))
  const letters = widths.map((_, column) => element('th', '', { scope: 'col' }, columnName(column)))
  const head = element('thead', '', {}, element('tr', '', {}, element('th', '', {}), ...letters))
  const view = element('div', 'task-space__sheet', { tabindex: '0' })
  const table = (...content: Node[]) =>
    element('table', '', { style: `width: ${width}px` }, drawColumns(widths), ...content)

  async function fill(block: HTMLElement, from: number): Promise<void> {
    const read = await book.readRows(index, from, Math.min(from + size, rows)).catch(() => [])
    const body = read.map((cells, at) => drawRow(cells, from + at + 1))
    if (block.dataset.near) block.replaceChildren(table(element('tbody', '', {}, ...body)))
  }

  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        const block = target as HTMLElement
        if (isIntersecting) {
          block.dataset.near = '1'
          void fill(block, Number(block.dataset.from))
        } else {
          delete block.dataset.near
          block.replaceChildren()
        }
      }
    },
    { root: view, rootMargin: MARGIN },
  )

  view.append(element('div', 'task-space__sheet-head', {}, table(head)))
  for (let from = 0; from < rows; from += size) {
    const height = (Math.min(from + size, rows) - from) * ROW_HEIGHT
    const style = `width: ${width}px; height: ${height}px`
    const block = element('div', 'task-space__sheet-block', { style, 'data-from': String(from) })
    view.append(block)
    observer.observe(block)
  }
  return view
}
