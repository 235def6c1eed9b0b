/*
 * Builds the button that stands for one file in a list, with its icon, its name and, where asked
 * for, its line counts.
 */
import { showHidden } from '../../../shared/hiddenCharacters'
import { element } from '../../ui/element'
import { getFileIconUrl } from '../../ui/fileIcons/fileIconUrls'
import type { ArtifactStoreItem } from '../types'

/** Lines added and removed, as far as they are known. */
export const lineStats = (className: string, added: number, removed: number): HTMLElement =>
  element(
    'span',
    className,
    {},
    element('span', `${className}-add`, {}, `+${added}`),
    ...(removed > 0 ? [element('span', `${className}-del`, {}, `-${removed}`)] : []),
  )

export function renderArtifactRow(item: ArtifactStoreItem, withCounts: boolean): HTMLElement {
  const { path, addedLines = 0, removedLines = 0 } = item
  // The converted name serves as title, label and icon key, while data-path keeps the path
  // unchanged for later lookups.
  const name = showHidden(item.name)
  // Unknown counts stand as 0. With 0 added and 3 removed the row shows +0 and -3; with 0 and 0 it
  // shows no counts.
  const hasCounts = withCounts && addedLines + removedLines > 0
  return element(
    'button',
    'task-space__item',
    { type: 'button', title: name, 'data-path': path, 'data-type': 'file' },
    element('img', 'task-space__item-icon', { src: getFileIconUrl(name), alt: '' }),
    element('span', 'task-space__item-name', {}, name),
    ...(hasCounts ? [lineStats('task-space__item-stats', addedLines, removedLines)] : []),
  )
}
