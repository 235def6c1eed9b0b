import { showHidden } from '../../../shared/hiddenCharacters'
import { isTopModal, openModalLayer } from '../../ui/dialog/modalLayer'
import type { ConfirmDialogOptions } from '../../ui/feedback'
import { escapeHtml } from '../text/html'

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
  const layer = document.createElement('div')
  layer.className = 'ui-dialog-layer'
  layer.innerHTML = render(options)
  const button = (action: string) =>
    layer.querySelector<HTMLButtonElement>(`[data-action="${action}"]`)!
  const cancel = button('cancel')

  return new Promise((resolve) => {
    let isSettled = false
    function settle(answer: boolean): void {
      if (isSettled) return
      isSettled = true
      document.removeEventListener('keydown', onKey, true)
      layer.classList.add('is-leaving')
      close()
      setTimeout(() => {
        layer.remove()
        resolve(answer)
      }, LEAVE_MS)
    }

    /** What a key means; undefined leaves it to the focused button. */
    function answerTo(event: KeyboardEvent): boolean | undefined {
      if (event.isComposing) return undefined
      if (event.key === 'Escape') return false
      if (event.key !== 'Enter') return undefined
      if (document.activeElement === cancel) return false
      return options.defaultFocus === 'cancel' ? undefined : true
    }

    function onKey(event: KeyboardEvent): void {
      const answer = isTopModal(layer) ? answerTo(event) : undefined
      if (answer === undefined) return
      event.preventDefault()
      event.stopImmediatePropagation()
      settle(answer)
    }

    layer.addEventListener('click', ({ target }) => {
      const action = (target as Element).closest<HTMLElement>('[data-action]')?.dataset.action
      if (action || target === layer) settle(action === 'confirm')
    })
    document.addEventListener('keydown', onKey, true)
    document.body.append(layer)
    const close = openModalLayer(layer)
    button(options.defaultFocus ?? 'confirm').focus()
  })
}
