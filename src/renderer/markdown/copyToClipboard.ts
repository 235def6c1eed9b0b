import { t } from '../i18n'
import { showToast } from '../ui/feedback'

/** For pages that may not use the clipboard itself: the copy command on a selection. */
function copyBySelection(text: string): void {
  const field = document.createElement('textarea')
  field.value = text
  field.style.cssText = 'position: fixed; top: 10px; clip-path: inset(50%)'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw new Error('The clipboard took nothing')
}

async function copyText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
  } catch (error) {
    console.error('[copyToClipboard] writing failed:', error)
    copyBySelection(text)
  }
}

/** A text that is still on its way must be promised at once, while the user's click counts. */
async function copyPromised(text: Promise<string>): Promise<void> {
  try {
    const plain = text.then((content) => new Blob([content], { type: 'text/plain' }))
    await navigator.clipboard.write([new ClipboardItem({ 'text/plain': plain })])
  } catch (error) {
    console.error('[copyToClipboard] writing a promised text failed:', error)
    await copyText(await text)
  }
}

/**
 * Rejects when nothing was copied.
 * @param message what to say afterwards; true for a general word, false for none.
 */
export async function copyToClipboard(
  text: string | Promise<string>,
  message: boolean | string = true,
): Promise<void> {
  await (typeof text === 'string' ? copyText(text) : copyPromised(text))
  if (message && (await text))
    showToast(message === true ? t('chat.message.textCopySuccess') : message, 'success')
}
