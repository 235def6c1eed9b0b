import { element } from '../../../ui/element'

/** A line that shows the whole text of the cell that was clicked, since its place in the sheet may cut it off. */
export function createCellReader(sheet: HTMLElement): HTMLElement {
  const reader = element('div', 'task-space__sheet-reader', { hidden: '', tabindex: '0' })
  sheet.addEventListener('click', ({ target }) => {
    const cell = (target as Element).closest('td')
    if (!cell) return
    sheet.querySelector('.is-chosen')?.classList.remove('is-chosen')
    cell.classList.add('is-chosen')
    reader.textContent = cell.textContent
    reader.hidden = cell.textContent === ''
  })
  return reader
}
