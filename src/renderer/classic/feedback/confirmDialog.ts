import { escapeHtml } from '../text/html'

export interface ConfirmDialogOptions {
  title?: string
  message: string
  confirmText?: string
  cancelText?: string
  tone?: 'default' | 'danger'
  icon?: string
  defaultFocus?: 'confirm' | 'cancel'
}

const LEAVE_MS = 160

/** Open dialogs, the topmost last; only that one hears keys. */
const open: HTMLElement[] = []

function render(options: ConfirmDialogOptions, titleId: string): string {
  const { title = '确认操作', message, icon = 'help' } = options
  const { confirmText = '确认', cancelText = '取消' } = options
  return `<div class="confirm-dialog">
    <header class="confirm-dialog__header">
      <span class="material-symbols-rounded" aria-hidden="true">${escapeHtml(icon)}</span>
      <h2 id="${titleId}">${escapeHtml(title)}</h2>
    </header>
    <p class="confirm-dialog__message">${escapeHtml(message).replace(/\r?\n/g, '<br>')}</p>
    <footer class="confirm-dialog__actions">
      <button type="button" data-action="cancel">${escapeHtml(cancelText)}</button>
      <button type="button" data-action="confirm">${escapeHtml(confirmText)}</button>
    </footer>
  </div>`
}

export function showConfirmDialog(options: ConfirmDialogOptions): Promise<boolean> {
  const overlay = document.createElement('div')
  const titleId = `confirm-dialog-${Date.now().toString(36)}-${open.length}`
  overlay.className = 'confirm-dialog-overlay'
  overlay.dataset.tone = options.tone ?? 'default'
  for (const [name, value] of [
    ['role', 'dialog'],
    ['aria-modal', 'true'],
    ['aria-labelledby', titleId],
  ])
    overlay.setAttribute(name!, value!)
  overlay.innerHTML = render(options, titleId)

  const button = (action: string) =>
    overlay.querySelector<HTMLButtonElement>(`[data-action="${action}"]`)!
  const [cancel, confirm] = [button('cancel'), button('confirm')]
  const returnFocusTo = document.activeElement as HTMLElement | null

  return new Promise((resolve) => {
    function settle(answer: boolean): void {
      if (!open.includes(overlay)) return
      open.splice(open.indexOf(overlay), 1)
      document.removeEventListener('keydown', onKey, true)
      overlay.classList.add('is-leaving')
      setTimeout(() => {
        overlay.remove()
        returnFocusTo?.focus?.()
        resolve(answer)
      }, LEAVE_MS)
    }

    /** What a key means; undefined leaves it to the focused button. */
    function answerTo(event: KeyboardEvent): boolean | undefined {
      if (event.key === 'Escape') return false
      if (event.key !== 'Enter' || event.isComposing) return undefined
      if (document.activeElement === cancel) return false
      return options.defaultFocus === 'cancel' ? undefined : true
    }

    function onKey(event: KeyboardEvent): void {
      if (open.at(-1) !== overlay) return
      const answer = answerTo(event)
      if (answer === undefined && event.key !== 'Tab') return
      event.preventDefault()
      event.stopImmediatePropagation()
      if (answer !== undefined) return settle(answer)
      // Focus stays inside a modal dialog, and it has just these two places.
      const next = document.activeElement === confirm ? cancel : confirm
      next.focus()
    }

    overlay.addEventListener('click', ({ target }) => {
      const action = (target as Element).closest<HTMLElement>('[data-action]')?.dataset.action
      if (action || target === overlay) settle(action === 'confirm')
    })
    document.addEventListener('keydown', onKey, true)
    open.push(overlay)
    document.body.append(overlay)
    requestAnimationFrame(() => {
      overlay.classList.add('is-visible')
      const first = options.defaultFocus === 'cancel' ? cancel : confirm
      first.focus()
    })
  })
}
