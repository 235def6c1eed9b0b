/*
 * Builds the bar above a PDF and returns it along with the parts that its caller updates and
 * listens to. Both counters show a dash, and the page buttons are disabled, until a document gives
 * them something to count.
 */
import { element, symbol } from '../../../ui/element'

function button(title: string, icon: string, disabled = false) {
  const built = element(
    'button',
    'task-space__icon-btn',
    { type: 'button', title, 'aria-label': title },
    symbol(icon),
  )
  built.disabled = disabled
  return built
}

export function createToolbar() {
  const current = element('span', '', {}, '-')
  const total = element('span', '', {}, '-')
  // The bar takes these in the order of their keys.
  const parts = {
    previous: button('上一页', 'navigate_before', true),
    pager: element('span', 'task-space__pdf-pager', {}, current, ' / ', total),
    next: button('下一页', 'navigate_next', true),
    zoomOut: button('缩小', 'remove'),
    zoomLabel: element('span', 'task-space__pdf-zoom', {}, '100%'),
    zoomIn: button('放大', 'add'),
  }
  return {
    ...parts,
    current,
    total,
    bar: element('div', 'task-space__pdf-toolbar', {}, ...Object.values(parts)),
  }
}
