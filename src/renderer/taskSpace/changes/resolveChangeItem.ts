import { listedItems } from '../lists/listedItems'
import { resolveFileItem } from '../opening/selection'
import type { ArtifactStoreItem, PanelState } from '../types'

/** The change that a path means, if the list of changes shows one. */
export function resolveChangeItem(state: PanelState, path: string): ArtifactStoreItem | undefined {
  const listed = resolveFileItem(state.changesListEl, path)?.dataset.path
  return listed ? listedItems(state).changes.find((item) => item.path === listed) : undefined
}
