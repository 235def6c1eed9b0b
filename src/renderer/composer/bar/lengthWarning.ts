import { t } from '../../i18n'
import { showToast } from '../../ui'

/** The longest text that the composer holds. */
export const MAX_INPUT_CHARS = 50_000

const PAUSE_MS = 1500

/** Says that text was cut, but not with every key. */
export function createLengthWarning(): () => void {
  let last = -Infinity
  return () => {
    if (performance.now() - last < PAUSE_MS) return
    last = performance.now()
    showToast(t('chat.input.tooLongTruncated', { max: MAX_INPUT_CHARS }), 'warning')
  }
}
