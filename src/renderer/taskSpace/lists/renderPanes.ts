/*
 * Draws the two lists of a panel from its artifact state: made files followed by other changed
 * ones, and the changes that can be read line by line. Both panes work out their items, hand
 * drawList a plain content value beside a callback that builds the rows, and end in settle, which
 * stores the items and brings title and selection up to date.
 */
import { isDiffableChangeFile, normalizeArtifactPath } from '../../../shared/artifactPaths'
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'
import { emptyArtifacts, emptyChanges, emptyNotice } from '../frame/emptyList'
import { updateSideTitle } from '../frame/views'
import { syncSelectedState } from '../opening/selection'
import type { ArtifactState, ArtifactStoreItem, PanelState, TabName } from '../types'
import { drawList } from './drawList'
import { markSyncing } from './markSyncing'
import { renderArtifactRow } from './rows'
import './lists.css'

const SHOW_MORE_THRESHOLD = 20

/**
 * The items are stored first, since both calls below get the whole state and would otherwise find
 * the former list in it.
 */
function settle(state: PanelState, tab: TabName, items: ArtifactStoreItem[]): void {
  state.lists[tab] = items
  updateSideTitle(state)
  syncSelectedState(state, state.previewingPath)
}

const loadingNotice = () =>
  emptyNotice('hourglass_empty', t('taskSpace.artifactsLoading'), 'is-loading')

const syncHint = () =>
  element(
    'p',
    'task-space__sync-hint',
    { 'data-role': 'artifact-sync-hint' },
    symbol('hourglass_empty'),
    t('taskSpace.syncing'),
  )

const showMore = (count: number) =>
  element(
    'button',
    'task-space__show-more',
    { type: 'button', 'data-role': 'show-more' },
    t('taskSpace.showMore', { count }),
  )

/** The files that the task made, then all others that it changed. */
export function renderArtifactPane(state: PanelState): void {
  const { artifactListEl: list } = state
  const { artifacts, changes } = state.artifactState
  // Stands before the read of artifactSyncing, so that a change it makes to the flag would count
  // in this same pass.
  markSyncing(state, () => renderArtifactPane(state))
  const isSyncing = state.artifactSyncing
  // The set compares objects, not paths: an item that sits in both arrays shows once, at its place
  // among the artifacts, while two objects for one path both stay.
  const items = [...new Set([...artifacts, ...changes])]
  const shown = list.dataset.expanded === '1' ? items : items.slice(0, SHOW_MORE_THRESHOLD)
  // With 23 items and no expanded mark, 20 are shown and 3 are hidden, which is the number on the
  // button.
  const hidden = items.length - shown.length
  if (items.length === 0)
    drawList(list, isSyncing, () => [isSyncing ? loadingNotice() : emptyArtifacts()])
  else {
    // The hidden count is part of the content because the first 20 rows stay equal when the items
    // grow from 21 to 22, though the button must change from 1 to 2.
    const content = [hidden, ...shown.map(({ path, name }) => [path, name])]
    drawList(list, content, () => [
      ...shown.map((item) => renderArtifactRow(item, false)),
      ...(hidden > 0 ? [showMore(hidden)] : []),
    ])
    // The hint is no part of the content, so it is taken out and appended anew; otherwise a
    // repeated pass could leave two of them.
    list.querySelector('[data-role="artifact-sync-hint"]')?.remove()
    if (isSyncing) list.append(syncHint())
  }
  settle(state, 'artifact', items)
}

/** Changes that can be shown line by line. */
export const diffableItems = ({ changes }: ArtifactState): ArtifactStoreItem[] =>
  changes.filter(({ path, name }) => isDiffableChangeFile(path || name))

export const lineCountKey = (path: string, mtime = 0): string =>
  `${normalizeArtifactPath(path)}@${mtime}`

export function renderChangesPane(state: PanelState): void {
  const items = diffableItems(state.artifactState).map((item) => {
    // For created files the count from lineCounts replaces the recorded one, even with undefined
    // while no count is there yet.
    if (item.lastOp !== 'create') return item
    const key = lineCountKey(item.path, state.listing?.match(item.path)?.mtime)
    return { ...item, addedLines: state.lineCounts.get(key) }
  })
  // Counts belong to the content, as they can arrive later while paths and names stay the same.
  const content = items.map((item) => [item.path, item.name, item.addedLines, item.removedLines])
  drawList(state.changesListEl, content, () =>
    items.length === 0 ? [emptyChanges()] : items.map((item) => renderArtifactRow(item, true)),
  )
  settle(state, 'changes', items)
}

export function renderPanes(state: PanelState): void {
  renderArtifactPane(state)
  renderChangesPane(state)
}
