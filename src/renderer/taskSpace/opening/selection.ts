import type { PanelState } from '../types'
import { pathMatchesItem } from './paths'

const rowsIn = (element: Element) => [
  ...element.querySelectorAll<HTMLElement>('.task-space__item[data-type="file"]'),
]

/** The row that shows a file, by its whole path before its name. */
export function resolveFileItem(list: Element, path: string): HTMLElement | null {
  const rows = rowsIn(list)
  const wanted = path.replaceAll('\\', '/')
  return (
    rows.find((row) => row.dataset.path === wanted) ??
    rows.find((row) => pathMatchesItem(row.dataset.path!, wanted)) ??
    null
  )
}

/** Marks the row of the file that shows, in both lists. */
export function syncSelectedState(state: PanelState, path: string | null): void {
  for (const list of [state.artifactListEl, state.changesListEl]) {
    const selected = path ? resolveFileItem(list, path) : null
    for (const row of rowsIn(list)) row.classList.toggle('is-selected', row === selected)
  }
}
