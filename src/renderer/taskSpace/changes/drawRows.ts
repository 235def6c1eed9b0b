import { element } from '../../ui/element'
import type { LineDiffRow } from './lineDiff'
import type { ChangeLines } from './readChange'

const ROWS_PER_PIECE = 200
/** As `changes.css` has it. */
const LINE_HEIGHT = 20
const MARKERS = { ctx: ' ', add: '+', del: '-' }

const drawRow = ({ type, oldNo, newNo, text }: LineDiffRow) =>
  element(
    'div',
    `task-space__diff-line task-space__diff-line--${type}`,
    {},
    element('span', 'task-space__diff-gutter', {}, String(newNo ?? oldNo ?? '')),
    element('span', 'task-space__diff-marker', {}, MARKERS[type]),
    element('span', 'task-space__diff-text', {}, text || ' '),
  )

/** All lines of a change. Each piece keeps its place, and is drawn when it comes near the view. */
export function drawRows(change: ChangeLines): HTMLElement {
  const body = element('div', 'task-space__diff', { tabindex: '0' })
  const starts = new Map<Element, number>()
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (!isIntersecting) continue
        observer.unobserve(target)
        const start = starts.get(target)!
        target.append(...change.slice(start, start + ROWS_PER_PIECE).map(drawRow))
      }
    },
    { root: body, rootMargin: '1000px' },
  )
  for (let start = 0; start < change.count; start += ROWS_PER_PIECE) {
    const piece = element('div', 'task-space__diff-piece', {})
    piece.style.height = `${Math.min(ROWS_PER_PIECE, change.count - start) * LINE_HEIGHT}px`
    starts.set(piece, start)
    body.append(piece)
    observer.observe(piece)
  }
  return body
}
