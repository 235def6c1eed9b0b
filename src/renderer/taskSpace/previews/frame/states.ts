/*
 * Builds the notices that stand where a file's content would, all from one shared element with an
 * icon and a text. Loading and error go below the header of their file, while the empty state has
 * no path and so fills the pane without a header.
 */
import { t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import { drawPreview } from './header'

export const MISSING_TEXT = '文件不存在或已失效，可能已被删除或沙箱已重置'

/** Takes the place of a file's content. */
export const notice = (icon: string, text: string, className = '', ...more: Node[]) =>
  element(
    'div',
    `task-space__preview-empty ${className}`.trim(),
    {},
    symbol(icon),
    element('p', '', {}, text),
    ...more,
  )

/**
 * The default also applies to an undefined text, so renderPreviewLoading can hand on its optional
 * one as it is.
 */
export const loadingNotice = (text = '加载中…') => notice('hourglass_empty', text, 'is-loading')

/** No file is shown. */
export const renderPreviewEmpty = (container: Element): void =>
  container.replaceChildren(notice('description', t('taskSpace.emptyPreview')))

export const renderPreviewLoading = (container: Element, path: string, text?: string): void =>
  drawPreview(container, path, [loadingNotice(text)])

/**
 * The header stays above the message, and with it the refresh button for another try.
 */
export const renderPreviewError = (container: Element, path: string, message: string): void =>
  drawPreview(container, path, [notice('error', message, 'is-error')])
