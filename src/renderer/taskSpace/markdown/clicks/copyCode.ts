import { copyToClipboard } from '../../../markdown/copyToClipboard'

const COPIED_MS = 1600

function show(button: Element, isCopied: boolean): void {
  button.classList.toggle('is-copied', isCopied)
  const label = button.querySelector('.chat-msg__code-copy-text')
  const icon = button.querySelector('.chat-msg__code-copy-icon')
  if (label) label.textContent = isCopied ? '已复制' : '复制'
  if (icon) icon.textContent = isCopied ? 'check' : 'content_copy'
}

const findCode = (button: Element) =>
  button.closest('.chat-msg__code-block, .chat__code-block')?.querySelector('code')

/** Copies the code block of a button; what can't be copied is selected, for the user to copy. */
export async function copyCode(button: Element): Promise<void> {
  const code = findCode(button)
  if (!code) return
  try {
    await copyToClipboard(code.textContent ?? '', false)
    show(button, true)
    setTimeout(() => show(button, false), COPIED_MS)
  } catch {
    getSelection()?.selectAllChildren(code)
  }
}

/** Serves the copy buttons below an element. */
export const copyCodeOnClick = (root: EventTarget): void =>
  root.addEventListener('click', ({ target }) => {
    const button = target instanceof Element && target.closest('.js-chat-code-copy')
    if (button) void copyCode(button)
  })
