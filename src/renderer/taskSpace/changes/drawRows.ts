/*
 * Draws diff rows into a view in pieces of about a hundred lines, pausing before each piece so
 * that a long diff doesn't block the page. A row may hold several lines, so gutter, marker and
 * text each become one block of as many lines.
 */
import { splitDiffLines } from '../../conversation/artifacts/lineStats'
import { element } from '../../ui/element'
import { createPacer } from '../previews/text/createPacer'
import type { LineDiffRow } from './lineDiff'

const LINES_PER_PIECE = 100
/** As `changes.css` has it. */
const LINE_HEIGHT = 20
const MARKERS = { ctx: ' ', add: '+', del: '-' }

const repeat = (count: number, draw: (line: number) => string | number) =>
  Array.from({ length: count }, (_, line) => draw(line)).join('\n')

function drawRow({ type, oldNo, newNo, text }: LineDiffRow, count: number): HTMLElement {
  // A deleted row has no new number and takes its old one; three lines from 7 give 7, 8 and 9.
  const first = newNo ?? oldNo ?? 1
  return element(
    'div',
    `task-space__diff-line task-space__diff-line--${type}`,
    {},
    element(
      'span',
      'task-space__diff-gutter',
      {},
      repeat(count, (line) => first + line),
    ),
    element(
      'span',
      'task-space__diff-marker',
      {},
      repeat(count, () => MARKERS[type]),
    ),
    element('span', 'task-space__diff-text', {}, text || ' '),
  )
}

/** Fills the view piece after piece, for the browser to lay out those that are in sight. */
export async function drawRows(view: HTMLElement, rows: LineDiffRow[]): Promise<void> {
  const pace = createPacer()
  let piece: HTMLElement | undefined
  let lines = 0
  for (const row of rows) {
    if (!piece || lines >= LINES_PER_PIECE) {
      await pace()
      // The view may have been removed during the pause.
      if (!view.isConnected) return
      piece = element('div', 'task-space__diff-piece', {})
      lines = 0
      view.append(piece)
    }
    // An empty line still takes up one.
    const count = splitDiffLines(row.text).length || 1
    piece.append(drawRow(row, count))
    lines += count
    // A row isn't split, so 99 lines and a row of 50 make 149, or 2980 px.
    piece.style.height = `${lines * LINE_HEIGHT}px`
  }
}
