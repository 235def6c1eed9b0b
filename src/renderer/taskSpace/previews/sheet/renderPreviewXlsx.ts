/*
 * Shows a workbook as tabs with one panel per sheet, or returns false so that the caller can do
 * something else. The worker behind the book must live as long as the drawn body, since panels ask
 * it for rows while they are scrolled.
 */
import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { onceGone } from '../frame/onceGone'
import { isStale } from '../panel'
import type { PreviewState } from '../types'
import { createCellReader } from './createCellReader'
import { openWorkbook } from './openWorkbook'
import type { Workbook } from './openWorkbook'
import { createSheetPanel } from './sheetPanel'
import './previewSheet.css'

function drawWorkbook(pane: Element, path: string, book: Workbook): void {
  const panels = book.sheets.map(() => element('div', 'task-space__sheet-panel', { hidden: '' }))
  const tabs = book.sheets.map(({ name }) =>
    element('button', 'task-space__sheet-tab', { type: 'button', role: 'tab', title: name }, name),
  )
  const show = (index: number) => {
    const chosen = panels[index]!
    // A sheet is built when its tab is first chosen and kept from then on, hidden while another
    // shows.
    if (!chosen.firstChild) {
      const sheet = createSheetPanel(book, index)
      chosen.append(createCellReader(sheet), sheet)
    }
    for (const [at, panel] of panels.entries()) {
      panel.hidden = panel !== chosen
      tabs[at]!.classList.toggle('is-active', at === index)
      tabs[at]!.setAttribute('aria-selected', String(at === index))
    }
  }
  for (const [index, tab] of tabs.entries()) tab.addEventListener('click', () => show(index))
  const bar = element('div', 'task-space__sheet-tabs', { role: 'tablist' }, ...tabs)
  const body = element('div', 'task-space__preview-body is-sheet', {}, ...panels)
  drawPreview(pane, path, tabs.length > 1 ? [bar, body] : [body])
  // Needs at least one sheet, which the caller has checked.
  show(0)
  onceGone(body, pane, book.close)
}

/** False when the file is no workbook that can be shown. */
export async function tryRenderPreviewXlsx(
  state: PreviewState,
  path: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<boolean> {
  // True also means that there is nothing left to do: the panel has moved on, so no other way of
  // showing the file should be tried.
  if (isStale(state, path)) return true
  const abandoned = new AbortController()
  const pane = state.previewEl!
  // What stands in the pane now marks the wait, and its removal aborts the reading. By the time
  // the workbook itself is drawn, openWorkbook no longer listens for this.
  onceGone(pane.firstElementChild!, pane, () => abandoned.abort())
  try {
    const book = await openWorkbook(bytes.buffer, abandoned.signal)
    const isWanted = !isStale(state, path)
    if (isWanted && book.sheets.length > 0) drawWorkbook(pane, path, book)
    else book.close()
    return !isWanted || book.sheets.length > 0
  } catch (error) {
    console.warn('[taskSpace] the workbook was not read:', error)
    return isStale(state, path)
  }
}
