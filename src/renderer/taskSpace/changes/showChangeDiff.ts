import { isDiffableChangeFile } from '../../../shared/artifactPaths'
import { element } from '../../ui/element'
import { emptyNotice } from '../frame/emptyList'
import { lineStats } from '../lists/rows'
import { readText } from '../previews/source/openText'
import type { ArtifactStoreItem, PanelState } from '../types'
import { changeRows } from './changeRows'
import { drawRows } from './drawRows'
import type { LineDiffRow } from './lineDiff'
import './changes.css'

const MAX_SIZE = 20 * 1024 * 1024

const countOf = (rows: LineDiffRow[], type: LineDiffRow['type']) =>
  rows.filter((row) => row.type === type).length

/** Lets the page answer its user between the steps that a long text takes. */
const nextTask = () => new Promise((resolve) => setTimeout(resolve))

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
  const show = (body: Element, before: Element[] = [], after: Element[] = []) =>
    previewEl.replaceChildren(
      element('header', 'task-space__diff-header', {}, ...before, title(), ...after),
      body,
    )

  show(emptyNotice('hourglass_empty', '加载中…', 'is-loading'))
  const isTooLarge = (state.listing?.match(path)?.size ?? 0) > MAX_SIZE
  if (isTooLarge || !isDiffableChangeFile(path))
    return show(emptyNotice('visibility_off', '无法预览此文件'))
  const isStale = () => !root.isConnected || state.previewingPath !== path
  try {
    const text = await readText(state, path)
    if (isStale()) return
    await nextTask()
    const rows = changeRows(text, item)
    await nextTask()
    if (isStale()) return
    const stats = lineStats('task-space__diff-stats', countOf(rows, 'add'), countOf(rows, 'del'))
    show(drawRows(rows), [badge(item.lastOp === 'create')], [stats])
  } catch (error) {
    if (isStale()) return
    show(emptyNotice('error', (error as Error).message || '加载失败', 'is-error'))
  }
}
