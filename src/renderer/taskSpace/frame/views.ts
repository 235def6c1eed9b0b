import { t } from '../../i18n'
import type { PanelState, TabName } from '../types'

/** Either the lists show, or one file. */
export type PanelView = 'list' | 'preview'

export const activeTab = ({ root }: Pick<PanelState, 'root'>): TabName =>
  root.dataset.activeTab === 'changes' ? 'changes' : 'artifact'

export const panelView = ({ root }: PanelState): PanelView =>
  root.dataset.view === 'preview' ? 'preview' : 'list'

export const tabTitle = (tab: TabName): string =>
  t(tab === 'changes' ? 'taskSpace.tabChanges' : 'taskSpace.tabArtifact')

/** Says how many files the list in front has. */
export function updateSideTitle(state: PanelState): void {
  const tab = activeTab(state)
  const name = tabTitle(tab)
  const count = state.lists[tab].length
  state.root.querySelector('[data-role="side-title"]')!.textContent =
    count > 0 ? t('taskSpace.sideTitleWithCount', { name, count }) : name
}

/** One tab is marked, or the pill of the file that shows; never both. */
export function syncNavHighlight(state: PanelState): void {
  const isList = panelView(state) === 'list'
  for (const tab of state.root.querySelectorAll<HTMLElement>('[data-tab]')) {
    const isActive = isList && tab.dataset.tab === activeTab(state)
    tab.classList.toggle('is-active', isActive)
    tab.setAttribute('aria-selected', String(isActive))
  }
  for (const pill of state.root.querySelectorAll<HTMLElement>('.task-space__preview-pill')) {
    const isActive = !isList && pill.dataset.pillPath === state.previewingPath
    pill.classList.toggle('is-active', isActive)
    // Not before the file that showed last is gone, which could take long to lay out once more.
    if (isActive)
      requestAnimationFrame(() => pill.scrollIntoView({ block: 'nearest', inline: 'nearest' }))
  }
}

export function setPanelView(state: PanelState, view: PanelView): void {
  state.root.dataset.view = view
  syncNavHighlight(state)
}

/** Brings a list to the front; whether lists show at all is the view's business. */
export function activateTab(state: PanelState, tab: TabName): void {
  state.root.dataset.activeTab = tab
  for (const pane of state.root.querySelectorAll<HTMLElement>('.task-space__pane'))
    pane.hidden = pane.dataset.pane !== tab
  syncNavHighlight(state)
  updateSideTitle(state)
}

/** Shows a list, as the user asked for it: the file that was open may no longer come in its way. */
export function showList(state: PanelState, tab: TabName): void {
  state.pendingRestorePreview = false
  activateTab(state, tab)
  setPanelView(state, 'list')
}
