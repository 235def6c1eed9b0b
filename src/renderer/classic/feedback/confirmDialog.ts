import { showHidden } from '../../../shared/hiddenCharacters'
import type { ConfirmDialogOptions } from '../../ui/feedback'
import { escapeHtml } from '../text/html'
import { openPlainDialog } from './plainDialog'

const LEAVE_MS = 160

let count = 0

function render(options: ConfirmDialogOptions): string {
  const { title = '确认操作', message, icon = 'help', tone = 'default' } = options
  const { confirmText = '确认', cancelText = '取消' } = options
  const titleId = `confirm-dialog-${++count}`
  const confirmKind = tone === 'danger' ? 'danger' : 'primary'
  return `<section class="ui-dialog ui-dialog--${tone}" role="dialog" aria-modal="true" aria-labelledby="${titleId}">
    <header class="ui-dialog__header">
      <span class="material-symbols-rounded" aria-hidden="true">${escapeHtml(icon)}</span>
      <h2 id="${titleId}" class="ui-dialog__title">${escapeHtml(showHidden(title))}</h2>
    </header>
    <p class="ui-dialog__body">${escapeHtml(showHidden(message.replaceAll('\r\n', '\n'))).replaceAll('\n', '<br>')}</p>
    <footer class="ui-dialog__actions">
      <button type="button" class="ui-button" data-action="cancel">${escapeHtml(cancelText)}</button>
      <button type="button" class="ui-button ui-button--${confirmKind}" data-action="confirm">${escapeHtml(confirmText)}</button>
    </footer>
  </section>`
}

export function showConfirmDialog(options: ConfirmDialogOptions): Promise<boolean> {
  const button = (action: string) =>
    layer.querySelector<HTMLButtonElement>(`[data-action="${action}"]`)!

  function answerToKey(event: KeyboardEvent): boolean | undefined {
    if (event.isComposing) return undefined
    if (event.key === 'Escape') return false
    if (event.key !== 'Enter') return undefined
    if (document.activeElement === button('cancel')) return false
    return options.defaultFocus === 'cancel' ? undefined : true
  }

  const { layer, answer } = openPlainDialog({
    html: render(options),
    leaveMs: LEAVE_MS,
    answerToAction: (action) => action === 'confirm',
    answerToKey,
  })
  button(options.defaultFocus ?? 'confirm').focus()
  return answer
}
