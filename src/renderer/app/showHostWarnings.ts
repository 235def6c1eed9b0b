import { showToast } from '../ui/feedback'

/** What the user must know of the host's work, such as that a conversation will not be kept. */
export function showHostWarnings(): void {
  window.api?.events.on('sandbox:warning', ({ message }) => showToast(message, 'warning'))
}
