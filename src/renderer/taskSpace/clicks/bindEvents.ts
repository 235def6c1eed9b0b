/*
 * Connects the panel's elements to what they do. A single click listener on the root looks for the
 * nearest meaningful element around the target and passes the click on, in a fixed order: buttons,
 * tabs, pills, the "show more" control, file rows. Because it reads only attributes and classes,
 * elements drawn later work without being bound. The wheel, the file menu and the resizer are set
 * up here as well.
 */
import { bindResizer } from '../frame/bindResizer'
import { keepFocus } from '../frame/focusShown'
import { toggleFullscreen } from '../frame/fullscreen'
import { showList } from '../frame/views'
import { downloadSandboxFile } from '../files/downloadSandboxFile'
import { renderArtifactPane } from '../lists/renderPanes'
import { closePill } from '../opening/closePill'
import { activatePill, openFileItem } from '../opening/openFileItem'
import { isLocalTask } from '../../tasks/localTasks'
import { previewFile, revealInFolder, togglePreviewWrap } from '../previews'
import type { PanelState, TabName } from '../types'
import { bindFileMenu } from './fileMenu'
import { openExternally } from './openExternally'

type Action = (state: PanelState, button: HTMLElement) => void

/** For the file that a button names, or else for the one that shows. */
const onFile =
  (act: (path: string, taskId: string) => Promise<void>): Action =>
  ({ taskId, previewingPath }, { dataset }) => {
    // An empty `data-path` counts as none, and the file in the preview is taken. With neither, the
    // button does nothing.
    const path = dataset.path || previewingPath
    if (path) void act(path, taskId)
  }

/** What the buttons of the panel do, by their `data-action`. */
const ACTIONS: Record<string, Action | undefined> = {
  'refresh-preview': (state) =>
    void (state.previewingPath && previewFile(state, state.previewingPath)),
  'close-pill': (state, { dataset }) => closePill(state, dataset.pillPath ?? ''),
  'toggle-fullscreen': (state) => toggleFullscreen(state),
  'toggle-wrap': ({ previewEl }) => togglePreviewWrap(previewEl),
  'reveal-in-folder': onFile((path, taskId) =>
    isLocalTask(taskId) ? revealInFolder(taskId, path) : downloadSandboxFile(path, taskId),
  ),
  download: onFile(downloadSandboxFile),
  'open-externally': onFile(openExternally),
}

/** One listener serves all that is drawn in the panel; what comes out of a file never gets here. */
export function bindEvents(state: PanelState, close: () => void): void {
  const { root } = state
  root.addEventListener('click', ({ target }) => {
    keepFocus(root)
    const closest = (selector: string) => (target as Element).closest<HTMLElement>(selector)
    // Looked for first, so that a button inside a pill or a row does its own work and doesn't also
    // open what surrounds it.
    const button = closest('[data-action]')
    // Handled apart from the table, as the actions there get no `close`.
    if (button?.dataset.action === 'close') return close()
    // An action the table doesn't know does nothing, yet the click still ends here and doesn't
    // reach a surrounding row.
    if (button) return ACTIONS[button.dataset.action!]?.(state, button)
    const tab = closest('[data-tab]')
    if (tab) return showList(state, tab.dataset.tab as TabName)
    const pill = closest('.task-space__preview-pill')
    if (pill) return activatePill(state, pill.dataset.pillPath!)
    if (closest('[data-role="show-more"]')) {
      // The flag is kept on the list element, not in the state, and is set before the pane is
      // drawn again.
      state.artifactListEl.dataset.expanded = '1'
      return renderArtifactPane(state)
    }
    const row = closest('.task-space__item')
    if (row) void openFileItem(state, row.dataset.path!)
  })

  // A wheel has no other way to what the strip doesn't show.
  const strip = root.querySelector<HTMLElement>('[data-role="preview-pills"]')!
  const scroll = (event: WheelEvent) => {
    const { deltaX, deltaY } = event
    // Leaves the event alone if all pills fit or the move is at least as much sideways as up or
    // down. A deltaY of 30 with a deltaX of 40 is left to the browser; 50 with 10 scrolls the
    // strip by 50.
    if (strip.scrollWidth <= strip.clientWidth || Math.abs(deltaY) <= Math.abs(deltaX)) return
    event.preventDefault()
    strip.scrollLeft += deltaY
  }
  // `preventDefault` works only in a listener that isn't passive.
  strip.addEventListener('wheel', scroll, { passive: false })
  bindFileMenu(state)
  bindResizer(state)
}
