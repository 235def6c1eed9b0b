/*
 * Draws a sheet of any length by keeping only the blocks of rows near the view in the page. The
 * body has the height of all rows from the start, and each block is placed in it by its number.
 * Scrolling and resizing call drawNear, which removes far blocks and has drawBlock fetch new ones
 * from the workbook. The head and every block are separate tables that share their column widths.
 */
import { element } from '../../../ui/element'
import { notice } from '../frame/states'
import type { Cell, Row } from './messages'
import type { Workbook } from './openWorkbook'

/**
 * Block positions and the total height are reckoned from this and not measured, so drawn rows have
 * to be exactly this high.
 */
const ROW_HEIGHT = 27
const CHARACTER_WIDTH = 7.5
const NUMBER_WIDTH = 52
const BLOCK_ROWS = 20
const BLOCK_CELLS = 5_000
/** Rows this far beyond the view are drawn already, in pixels. */
const MARGIN = 200

/** "A" to "Z", then "AA" and so on. */
const columnName = (index: number): string =>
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
  return element('tr', '', {}, rowHeader(number), ...cells.map(drawCell))
}

/** One sheet. Its rows are drawn as they come near the view, and let go when they have left it. */
export function createSheetPanel(book: Workbook, index: number): HTMLElement {
  const { rows, columns, widths } = book.sheets[index]!
  if (rows === 0) return notice('table_chart', '该工作表为空')
  // Rounds each column as drawColumns does, so that table and columns agree: widths 8 and 15 give
  // 52 + 60 + 113 = 225 pixels.
  const width = NUMBER_WIDTH + widths.reduce((sum, it) => sum + Math.round(it * CHARACTER_WIDTH), 0)
  // Wide sheets get shorter blocks: 100 columns allow 20 rows, 1,000 columns 5, and beyond 5,000
  // there is still one. The division is sound because a sheet without columns reports no rows and
  // has returned above.
  const size = Math.max(1, Math.min(BLOCK_ROWS, Math.floor(BLOCK_CELLS / widths.length)))
  // Letters come from the place in the sheet, so with columns left out, 0 and 27 are headed A and
  // AB.
  const letters = columns.map((column) => element('th', '', { scope: 'col' }, columnName(column)))
  const head = element('thead', '', {}, element('tr', '', {}, element('th', '', {}), ...letters))
  const table = (...content: Node[]) =>
    element('table', '', { style: `width: ${width}px` }, drawColumns(widths), ...content)

  const place = `width: ${width}px; height: ${rows * ROW_HEIGHT}px`
  const body = element('div', 'task-space__sheet-body', { style: place })
  const view = element(
    'div',
    'task-space__sheet',
    { tabindex: '0' },
    element('div', 'task-space__sheet-head', {}, table(head)),
    body,
  )
  const blockHeight = size * ROW_HEIGHT
  // With 45 rows in blocks of 20, this is 2, and block 2 holds the last five.
  const lastBlock = Math.ceil(rows / size) - 1
  const blocks = new Map<number, HTMLElement>()

  /** In its place among the others, so that rows are read and copied in their order. */
  async function drawBlock(number: number): Promise<void> {
    const block = element('div', 'task-space__sheet-block', {})
    block.style.top = `${number * blockHeight}px`
    body.insertBefore(block, blocks.get(number + 1) ?? null)
    // Entered before the rows are read, so that scrolling meanwhile doesn't start the same block
    // twice.
    blocks.set(number, block)
    const from = number * size
    // readRows cuts joined cells at the end of the range, so no rowspan reaches beyond its block.
    // A failed read leaves the block empty.
    const read = await book.readRows(index, from, Math.min(from + size, rows)).catch(() => [])
    const drawn = read.map((cells, at) => drawRow(cells, from + at + 1))
    // The block may have been scrolled away and removed during the read.
    if (block.isConnected) block.append(table(element('tbody', '', {}, ...drawn)))
  }

  function drawNear(): void {
    // With blocks of 540 pixels, a view 600 high scrolled to 1,000 needs blocks 1 to 3. Near the
    // top this is -1, which the loop below raises to 0.
    const first = Math.floor((view.scrollTop - MARGIN) / blockHeight)
    const last = Math.floor((view.scrollTop + view.clientHeight + MARGIN) / blockHeight)
    for (const [number, block] of blocks) {
      if (number >= first && number <= last) continue
      blocks.delete(number)
      block.remove()
    }
    // Runs downwards, so that each block finds the one after it already in place to be inserted
    // before.
    for (let number = Math.min(last, lastBlock); number >= Math.max(0, first); number--)
      if (!blocks.has(number)) void drawBlock(number)
  }

  view.addEventListener('scroll', drawNear)
  // Also draws the first rows, as the observer reports once the view has a size.
  new ResizeObserver(drawNear).observe(view)
  return view
}
