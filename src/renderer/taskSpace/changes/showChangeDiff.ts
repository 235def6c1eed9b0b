/*
 * Fills the preview with a header and the diff of one file. A loading notice shows first, then
 * either a refusal, an error or the rows. The caller must have set `state.previewingPath` to the
 * item's path beforehand, since a result for another path is dropped after the read.
 */
import { isDiffableChangeFile } from '../../../shared/artifactPaths'
import { element } from '../../ui/element'
import { emptyNotice } from '../frame/emptyList'
import { lineStats } from '../lists/rows'
import { openText } from '../previews/source/openText'
import type { ArtifactStoreItem, PanelState } from '../types'
import { drawRows } from './drawRows'
import { readChange } from './readChange'
import './changes.css'

/**
 * In bytes, to match the sizes of the listing: 20,971,520.
 */
const MAX_SIZE = 20 * 1024 * 1024

const badge = (isNew: boolean) =>
  element(
    'span',
    `task-space__diff-badge task-space__diff-badge--${isNew ? 'add' : 'edit'}`,
    {},
    isNew ? '新建文件' : '已修改',
  )

/** Shows what the turns changed in a file, line by line. */
export async function showChangeDiff(state: PanelState, item: ArtifactStoreItem): Promise<void> {
  const { root, previewEl } = state
  const { path, name } = item
  const title = () => element('span', 'task-space__diff-title', { title: path }, name)
  // Replaces header and body together, so a notice never stands under the badge or the counts of
  // an earlier state.
  const show = (body: Element, before: Element[] = [], after: Element[] = []) =>
    previewEl.replaceChildren(
      element('header', 'task-space__diff-header', {}, ...before, title(), ...after),
      body,
    )

  show(emptyNotice('hourglass_empty', '加载中…', 'is-loading'))
  // A file that isn't listed, or has no known size, counts as 0 and passes this check.
  const isTooLarge = (state.listing?.match(path)?.size ?? 0) > MAX_SIZE
  if (isTooLarge || !isDiffableChangeFile(path))
    return show(emptyNotice('visibility_off', '无法预览此文件'))
  // Reading takes time, in which the panel may have been removed or another file opened. Drawing
  // then would overwrite what the user sees now.
  const isStale = () => !root.isConnected || state.previewingPath !== path
  try {
    const { rows, added, removed } = await readChange(openText(state, path), item)
    if (isStale()) return
    const view = element('div', 'task-space__diff', { tabindex: '0' })
    const stats = lineStats('task-space__diff-stats', added, removed)
    show(view, [badge(item.lastOp === 'create')], [stats])
    // Awaited inside the `try`, so that a failure while drawing also ends in the error notice.
    await drawRows(view, rows)
  } catch (error) {
    if (isStale()) return
    show(emptyNotice('error', (error as Error).message || '加载失败', 'is-error'))
  }
}
