/*
 * Builds the panel's whole element tree, detached and with empty lists, and returns the parts that
 * later code draws into. Nothing is bound here: the `data-` attributes are the contract with the
 * click handling and the resizer, which find their elements by them. Renaming one therefore needs
 * the same change there.
 */
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'
import { renderPreviewEmpty } from '../previews'
import type { TabName } from '../types'
import { emptyArtifacts, emptyChanges } from './emptyList'
import { navIcon } from './icons'
import { tabTitle } from './views'
import './frame.css'

/**
 * The click listener reads `data-tab` to choose the list to show. The title and label also name
 * the tab when its text isn't visible.
 */
const tab = (name: TabName, icon: string) =>
  element(
    'button',
    'task-space__tab',
    {
      type: 'button',
      role: 'tab',
      title: tabTitle(name),
      'aria-label': tabTitle(name),
      'data-tab': name,
    },
    navIcon(name, icon),
    element('span', 'task-space__tab-label', {}, tabTitle(name)),
  )

/**
 * `action` must be "close" or a key of the table of click actions, otherwise the button does
 * nothing. The icon is its only content, so the label gives both tooltip and accessible name.
 */
const tool = (action: string, label: string, icon: Element) =>
  element(
    'button',
    'task-space__tool',
    { type: 'button', title: label, 'aria-label': label, 'data-action': action },
    icon,
  )

/**
 * An outer pane around the list proper. The list must stay its first child, since `buildPanel`
 * picks it out by that position.
 */
const pane = (name: TabName, role: string, empty: Element) =>
  element(
    'div',
    'task-space__pane',
    { 'data-pane': name },
    element('div', 'task-space__list', { 'data-role': role }, empty),
  )

function buildHeader() {
  const tabs = element(
    'div',
    'task-space__tabs',
    { role: 'tablist' },
    tab('artifact', 'inventory_2'),
    tab('changes', 'code'),
  )
  // The strip for pills starts empty but must exist, because the wheel handling looks it up by its
  // role without checking for null.
  return element(
    'header',
    'task-space__header',
    {},
    tabs,
    element('div', 'task-space__pills', { 'data-role': 'preview-pills' }),
    tool('toggle-fullscreen', t('taskSpace.enterFullscreen'), navIcon('expand', 'open_in_full')),
    tool('close', t('taskSpace.collapsePanel'), symbol('right_panel_close')),
  )
}

/** The elements of a panel with empty lists. */
export function buildPanel() {
  const artifactListEl = pane('artifact', 'artifact-list', emptyArtifacts())
  const changesListEl = pane('changes', 'changes-list', emptyChanges())
  const previewEl = element('div', 'task-space__preview', { 'data-role': 'preview' })
  // Gives the preview its empty state from the start, as the two lists get theirs.
  renderPreviewEmpty(previewEl)
  // Both lists stand side by side in the tree under one title, which has no text yet.
  const side = element(
    'div',
    'task-space__side',
    {},
    element('h2', 'task-space__side-title', { 'data-role': 'side-title' }),
    artifactListEl,
    changesListEl,
  )
  // Starts in the list view. The resizer is required too: binding it assumes that the element is
  // found.
  const root = element(
    'aside',
    'task-space',
    { 'data-view': 'list' },
    element('div', 'task-space__resizer', {
      'data-role': 'resizer',
      title: t('taskSpace.dragToResize'),
    }),
    buildHeader(),
    element('div', 'task-space__body', {}, side, previewEl),
  )
  // Hands out the inner lists, not their panes, so drawing a list anew leaves the pane around it
  // in place.
  return {
    root,
    previewEl,
    artifactListEl: artifactListEl.firstElementChild as HTMLElement,
    changesListEl: changesListEl.firstElementChild as HTMLElement,
  }
}
