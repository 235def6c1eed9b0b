import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ArtifactStoreItem, PanelState, TabName } from '../types'
import { pathMatchesItem } from './paths'

export const rowsIn = ({ artifactListEl, changesListEl }: PanelState, tab: TabName) => [
  ...(tab === 'changes' ? changesListEl : artifactListEl).querySelectorAll<HTMLElement>(
    '.task-space__item',
  ),
]

/** The file of a list that a path means. Its name alone counts only where there is no such path. */
export function resolveFileItem(
  { lists, listing }: PanelState,
  tab: TabName,
  path: string,
): ArtifactStoreItem | undefined {
  const key = normalizeArtifactPath(path)
  const exact = lists[tab].find((item) => normalizeArtifactPath(item.path) === key)
  if (exact || listing?.has(path)) return exact
  return lists[tab].find((item) => pathMatchesItem(item.path, path))
}

/** Nothing for a file that waits for the user to ask for more. */
export const findRow = (state: PanelState, tab: TabName, path: string): HTMLElement | undefined =>
  rowsIn(state, tab).find((row) => row.dataset.path === path)

/** Marks the row of the file that shows, in both lists. */
export function syncSelectedState(state: PanelState, path: string | null): void {
  for (const tab of ['artifact', 'changes'] as const) {
    const selected = path ? resolveFileItem(state, tab, path) : undefined
    for (const row of rowsIn(state, tab))
      row.classList.toggle('is-selected', row.dataset.path === selected?.path)
  }
}
