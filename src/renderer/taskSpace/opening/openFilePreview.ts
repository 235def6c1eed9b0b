import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import { isLocalTask } from '../../tasks/localTasks'
import { activeTab, panelView, showList } from '../frame/views'
import { renderArtifactPane } from '../lists/renderPanes'
import { previewFile, revealInFolder } from '../previews'
import type { PanelState } from '../types'
import { findNamed, isInFolder } from './findNamed'
import { openFileItem } from './openFileItem'
import { sanitizePreviewPath } from './paths'
import { findRow, resolveFileItem, rowsIn } from './selection'

const FOCUS_MS = 1400

/** Shows the user which rows it is about. */
function flash(rows: HTMLElement[]): void {
  rows[0]?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  for (const row of rows) {
    row.classList.add('is-focused')
    setTimeout(() => row.classList.remove('is-focused'), FOCUS_MS)
  }
}

/** Shows which files of the list lie in a folder; one without any opens on this machine, if it is here. */
function showFolder(state: PanelState, folder: string): void {
  showList(state, 'artifact')
  // Those that wait for "show more" too.
  state.artifactListEl.dataset.expanded = '1'
  renderArtifactPane(state)
  const rows = rowsIn(state, 'artifact').filter(({ dataset }) => isInFolder(dataset.path!, folder))
  flash(rows)
  if (rows.length === 0 && isLocalTask(state.taskId)) void revealInFolder(state.taskId, folder)
}

/** As the workspace calls what a text names; a folder ends in a slash. */
export function asListed({ listing }: PanelState, path: string): string {
  if (listing?.has(path) !== false) return path
  const paths = listing.files.map((file) => file.path)
  const key = normalizeArtifactPath(path)
  // What tools leave behind is there, though no list has it.
  if (paths.some((one) => normalizeArtifactPath(one) === key)) return path
  const isFolder = () => paths.some((one) => isInFolder(one, path))
  return findNamed(paths, path) ?? (isFolder() ? path.replace(/\/*$/, '/') : path)
}

/** Opens a file or folder that a text names. True when a list has it. */
export function openFilePreview(state: PanelState, rawPath: string): boolean {
  const given = state.listing?.has(rawPath) ? rawPath : sanitizePreviewPath(rawPath)
  if (!given) return false
  const path = asListed(state, given)
  if (path.endsWith('/') && state.listing) {
    showFolder(state, path)
    return false
  }
  const tab = activeTab(state)
  const item = resolveFileItem(state, tab, path)
  if (!item) {
    void previewFile(state, path)
    return false
  }
  flash([findRow(state, tab, item.path)].filter((row) => row !== undefined))
  void openFileItem(state, item.path)
  return true
}

/** Opens what was named before a listing could tell how the workspace calls it. */
export function correctPreview(state: PanelState): void {
  const { previewingPath: path } = state
  if (!path || panelView(state) === 'list') return
  if (asListed(state, path) === path && !path.endsWith('/')) return
  state.pills = state.pills.filter((pill) => pill.path !== path)
  openFilePreview(state, path)
}
