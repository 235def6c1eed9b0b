/*
 * Brings the texts of the panels into the page's language when the lang attribute of the root
 * element changes. One observer goes through instanceMap and sets titles, labels and button texts
 * in place, then has the lists and pills rendered again. An open file is not loaded anew, so only
 * the texts around it change.
 */
import { t } from '../../i18n'
import { renderPanes } from '../lists/renderPanes'
import { renderPreviewPills } from '../opening/pills'
import { instanceMap } from '../panels'
import { previewPrimaryAction, renderPreviewEmpty } from '../previews'
import type { PanelState, TabName } from '../types'
import { labelFullscreenButton } from './fullscreen'
import { tabTitle, updateSideTitle } from './views'

function label(element: Element | null, text: string): void {
  element?.setAttribute('title', text)
  element?.setAttribute('aria-label', text)
}

/** The button above a file that saves it, or shows it in its folder when the task is a local one. */
export function refreshPrimaryAction({ previewEl, previewingPath, taskId }: PanelState): void {
  // When the header has neither button, the optional call stops short and no new one is built.
  previewEl
    .querySelector(
      '.task-space__preview-header :is([data-action="reveal-in-folder"], [data-action="download"])',
    )
    ?.replaceWith(previewPrimaryAction(previewingPath ?? '', taskId))
}

/** The texts that stand around a web page or its source. */
function refreshHtmlTexts(preview: Element): void {
  for (const tab of preview.querySelectorAll<HTMLElement>('.task-space__preview-html-tab')) {
    const text = t(tab.dataset.mode === 'source' ? 'taskSpace.htmlSource' : 'taskSpace.htmlPreview')
    // The symbol is passed back in along with the new text, since replacing the children with the
    // text alone would drop it.
    tab.replaceChildren(...tab.querySelectorAll('.material-symbols-rounded'), text)
  }
  const banner = preview.querySelector('.task-space__html-issues-banner')
  if (!banner) return
  const isError = (element: Element) => element.classList.contains('is-error')
  // The title is found by its place as the second span directly in the header, so a span added
  // before it would get this text instead.
  banner.querySelector('.task-space__html-issues-header > span:nth-of-type(2)')!.textContent = t(
    isError(banner) ? 'taskSpace.htmlIssuesErrorTitle' : 'taskSpace.htmlIssuesWarnTitle',
  )
  // Each badge goes by its own class, not by the banner's, so errors and warnings can stand in one
  // banner.
  for (const badge of banner.querySelectorAll('.task-space__html-issue-badge'))
    badge.textContent = t(isError(badge) ? 'taskSpace.htmlIssueError' : 'taskSpace.htmlIssueWarn')
  label(banner.querySelector('.task-space__html-issues-toggle'), t('taskSpace.htmlIssuesToggle'))
}

/** Brings a panel into the page's language. The file that it shows stays as it is. */
function applyLocaleStrings(state: PanelState): void {
  const { root, previewEl, previewingPath } = state
  for (const tab of root.querySelectorAll<HTMLElement>('[data-tab]')) {
    const text = tabTitle(tab.dataset.tab as TabName)
    label(tab, text)
    tab.querySelector('.task-space__tab-label')!.textContent = text
  }
  updateSideTitle(state)
  root.querySelector('[data-role="resizer"]')!.setAttribute('title', t('taskSpace.dragToResize'))
  label(root.querySelector('[data-action="close"]'), t('taskSpace.collapsePanel'))
  labelFullscreenButton(state)
  refreshPrimaryAction(state)
  label(previewEl.querySelector('[data-action="refresh-preview"]'), t('taskSpace.regenerate'))
  const wrap = previewEl.querySelector('[data-action="toggle-wrap"]')
  // Without a wrap button this is undefined, and label then does nothing.
  const isWrapped = wrap?.classList.contains('is-active')
  label(wrap, t(isWrapped ? 'taskSpace.wordWrapOn' : 'taskSpace.wordWrap'))
  refreshHtmlTexts(previewEl)
  renderPanes(state)
  renderPreviewPills(state)
  // Only while no file is open, as the empty notice has no place beside one.
  if (!previewingPath) renderPreviewEmpty(previewEl)
}

/** The page's language stands on its root element, and changes there last. */
export function watchLocaleChange(): void {
  // The map is read at each change, so panels added after this call are covered too.
  new MutationObserver(() => {
    for (const state of instanceMap.values()) applyLocaleStrings(state)
  }).observe(document.documentElement, { attributeFilter: ['lang'] })
}
