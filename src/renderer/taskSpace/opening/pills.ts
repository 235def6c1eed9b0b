/*
 * Keeps the strip of opened files in step with the panel's state. A change of the shown file goes
 * into the state and the stored path first, then into the list of pills, and then the view
 * switches and the strip is drawn anew from that list. The elements carry no listeners of their
 * own, just data attributes that name the action and the path.
 */
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'
import { getFileIconUrl } from '../../ui/fileIcons/fileIconUrls'
import { activeTab, setPanelView, syncNavHighlight } from '../frame/views'
import { writePreviewPath } from '../storedState'
import type { PanelState, PreviewPill } from '../types'
import { displayFileName, pathMatchesItem } from './paths'

function buildPill({ path }: PreviewPill): HTMLElement {
  const name = displayFileName(path)
  const label = t('taskSpace.close')
  // It stands beside the open button and not inside it, since HTML allows no button within a
  // button. The raw path identifies the pill, because the displayed name can differ from it.
  const close = element(
    'button',
    'task-space__pill-close',
    {
      type: 'button',
      title: label,
      'aria-label': `${label} ${name}`,
      'data-action': 'close-pill',
      'data-pill-path': path,
    },
    symbol('close'),
  )
  return element(
    'div',
    'task-space__preview-pill',
    { title: name, 'data-pill-path': path },
    element(
      'button',
      'task-space__pill-open',
      { type: 'button' },
      element('img', '', { src: getFileIconUrl(name), alt: '' }),
      element('span', '', {}, name),
    ),
    close,
  )
}

/** Draws the opened files in the order in which they were opened. */
export function renderPreviewPills(state: PanelState): void {
  const strip = state.root.querySelector('[data-role="preview-pills"]')!
  strip.replaceChildren(...state.pills.map(buildPill))
  syncNavHighlight(state)
}

/** The file that the panel shows from now on; without one it goes back to its lists. */
export function setPreviewingPath(state: PanelState, path: string | null): void {
  state.previewingPath = path
  // Undefined as long as there is no listing or it has no match.
  state.previewingMtime = path ? state.listing?.match(path)?.mtime : undefined
  state.openedAt = Date.now()
  state.shownChange = undefined
  state.pendingRestorePreview = false
  writePreviewPath(state.taskId, path)
  if (path) {
    // A looser match than equality: after "report.md" was opened, "out/report.md" takes over that
    // pill and its place in the strip, so one file doesn't get two pills.
    const pill = state.pills.find((one) => pathMatchesItem(one.path, path))
    if (pill) pill.path = path
    else state.pills.push({ path, kind: activeTab(state) })
  }
  setPanelView(state, path ? 'preview' : 'list')
  renderPreviewPills(state)
}
