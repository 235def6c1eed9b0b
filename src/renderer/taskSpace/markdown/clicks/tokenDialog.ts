/*
 * Shows a modal dialog with a sentence that holds the user's token, masked on the screen and
 * complete behind the copy button. Both texts come from promptFor, so their wording agrees. An
 * opening removes the dialog before it by its id, and closing by button, backdrop or Escape runs
 * through one function that takes away the overlay and the key listener together.
 */
import { useUserStore } from '../../../account/useUserStore'
import { copyToClipboard } from '../../../markdown/copyToClipboard'
import { showToast } from '../../../ui'
import { element, symbol } from '../../../ui/element'
import './tokenDialog.css'

const DIALOG_ID = 'paper-read-token-dialog'
const COPIED_MS = 1600

/**
 * An empty token stays empty when masked, so the shown and the copied text both ask the user to
 * sign in.
 */
const promptFor = (token: string) =>
  token ? `设置我的Token为${token}，然后继续` : '暂无 Token，请先登录'

/** Only its end shows, by which its owner knows it. */
const mask = (token: string) =>
  '•'.repeat(token.length > 4 ? token.length - 4 : token.length) +
  (token.length > 4 ? token.slice(-4) : '')

function copyButton(text: string): HTMLElement {
  const icon = symbol('content_copy')
  const label = element('span', 'sdx-token-copy-label', {}, '复制')
  const button = element('button', 'ui-button sdx-token-copy', { type: 'button' }, icon, label)
  const show = (isCopied: boolean) => {
    icon.textContent = isCopied ? 'check' : 'content_copy'
    label.textContent = isCopied ? '已复制' : '复制'
  }
  button.addEventListener('click', async () => {
    // The button changes after the copy has succeeded; a rejected one leaves it as it was and
    // shows a toast instead.
    try {
      await copyToClipboard(text, '已复制到剪贴板')
      show(true)
      setTimeout(() => show(false), COPIED_MS)
    } catch {
      showToast('复制失败，请手动复制', 'warning')
    }
  })
  return button
}

/** Offers the sentence that gives an agent the user's sign-in token. */
export function showPaperReadTokenDialog(): void {
  document.getElementById(DIALOG_ID)?.remove()
  // Read at each opening, so a new sign-in counts the next time. The text to copy stays fixed
  // while this dialog is open.
  const { token } = useUserStore()
  const title = '将此提示发送给 Agent，以设置 Token'
  const close = element(
    'button',
    'sdx-dialog__close',
    { type: 'button', 'aria-label': '关闭' },
    symbol('close'),
  )
  const dialog = element(
    'div',
    'sdx-dialog sdx-dialog--token',
    { role: 'dialog', 'aria-modal': 'true', 'aria-label': title },
    element('div', 'sdx-dialog__header', {}, element('h2', 'sdx-dialog__title', {}, title), close),
    element(
      'div',
      'sdx-dialog__body sdx-token-content',
      {},
      element('p', 'sdx-token-text', {}, promptFor(mask(token))),
      copyButton(promptFor(token)),
    ),
  )
  const overlay = element('div', 'sdx-dialog-overlay', { id: DIALOG_ID }, dialog)
  // May name endOnEscape ahead of its declaration, since it runs no earlier than the first event,
  // when both are set.
  const end = () => {
    overlay.remove()
    document.removeEventListener('keydown', endOnEscape)
  }
  const endOnEscape = (event: KeyboardEvent) => {
    // A dialog removed by a newer opening leaves its key listener behind; the next key press finds
    // it detached and clears that listener.
    if (!overlay.isConnected) return end()
    if (event.key !== 'Escape') return
    event.preventDefault()
    end()
  }
  close.addEventListener('click', end)
  overlay.addEventListener('click', ({ target }) => {
    // Clicks inside the dialog bubble up to the overlay as well, so the target tells them from
    // clicks on the backdrop.
    if (target === overlay) end()
  })
  document.addEventListener('keydown', endOnEscape)
  document.body.append(overlay)
  // Focus can't go to an element outside the document, so this follows the append.
  close.focus()
}
