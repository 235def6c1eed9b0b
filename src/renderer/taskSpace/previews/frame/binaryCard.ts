/*
 * Draws a card in place of a file's content, with its name, its facts, a hint and buttons. Whether
 * the task is local decides both the hint and the buttons. The buttons only carry an action and a
 * path as data attributes, and the card goes into the pane through drawPreview, below the usual
 * header.
 */
import { t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import { displayFileName } from '../../opening/paths'
import { formatFileSize } from '../formatFileSize'
import { panel } from '../panel'
import { containerTaskId, drawPreview } from './header'

/** What is known of a file that can't be shown. */
export interface BinaryFileInfo {
  name?: string
  size?: number
  ext?: string
  error?: string
}

const LOCAL_HINT = '该文件类型暂不支持在应用内预览，可用对应程序打开（文件已保存在本机工作目录）。'
const CLOUD_HINT = '该文件类型暂不支持在应用内预览，请下载后用对应程序打开。'

/** For a file of a kind that can be shown. */
export const UNREADABLE =
  '无法在应用内显示该文件的内容，它可能为空、过大、已损坏或有密码保护，可用对应程序打开。'

/**
 * The trim removes the blank that the class name would end in when the button is not primary.
 */
const button = (action: string, label: string, icon: string, path: string, isPrimary = false) =>
  element(
    'button',
    `ui-button ${isPrimary ? 'ui-button--primary' : ''}`.trim(),
    { type: 'button', 'data-action': action, 'data-path': path },
    symbol(icon),
    label,
  )

/**
 * A local file needs one way out, its folder; for any other, opening comes first and saving
 * second.
 */
const actions = (path: string, isLocal: boolean) =>
  isLocal
    ? [button('reveal-in-folder', t('taskSpace.openInFolder'), 'folder_open', path, true)]
    : [
        button('open-externally', '用系统应用打开', 'open_in_new', path, true),
        button('download', '下载', 'download', path),
      ]

/** Offers the ways out for a file that no renderer can show. */
export function renderPreviewBinary(container: Element, path: string, info: BinaryFileInfo): void {
  // A container outside of every mounted panel has no task, which is passed on as an empty id.
  const isLocal = panel().isLocalTask(containerTaskId(container) ?? '')
  const name = displayFileName(info.name || path)
  // ".zip" becomes "ZIP"; a missing or empty extension falls back to a general word for a file.
  const tag = info.ext?.replace(/^\./, '').toUpperCase() || '文件'
  // An unknown size is an empty text and is dropped, so no separator is left hanging: "ZIP · 2.0
  // KB" with 2048 bytes, else just "ZIP".
  const facts = [tag, formatFileSize(info.size)].filter(Boolean).join(' · ')
  const card = element(
    'div',
    'task-space__binary-card',
    {},
    symbol('draft'),
    element('p', 'task-space__binary-name', { title: name }, name),
    element('p', 'task-space__binary-facts', {}, facts),
    element('p', 'task-space__binary-hint', {}, info.error || (isLocal ? LOCAL_HINT : CLOUD_HINT)),
    element('div', 'task-space__binary-actions', {}, ...actions(path, isLocal)),
  )
  drawPreview(container, path, [element('div', 'task-space__preview-body is-card', {}, card)])
}
