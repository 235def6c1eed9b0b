import { escapeHtml } from '../../classic/text/html'

/** The selected words without the gaps that the bubble's layout puts between them. */
export function copyFromBubble(event: ClipboardEvent): void {
  const selected = document.getSelection()?.toString() ?? ''
  const text = selected
    .replace(/\r\n?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
  if (!text || !event.clipboardData) return
  event.preventDefault()
  event.clipboardData.setData('text/plain', text)
  event.clipboardData.setData('text/html', escapeHtml(text).replaceAll('\n', '<br>'))
}
