import { t } from '../../../i18n'
import { showConfirmDialog } from '../../../ui/feedback'
import type { ChatTurn } from '../../chatTurn'

/** How often the user has said something. */
export const countMessages = (turns: ChatTurn[]): number =>
  turns.filter(({ userMessage }) => userMessage.content.trim()).length

/**
 * Nobody loses a conversation by a slip.
 * @param texts names the texts of the question: `Title`, `Body` and `Confirm` follow
 */
export function confirmNewStart(turns: ChatTurn[], texts: string): Promise<boolean> {
  const n = countMessages(turns)
  const count = n > 0 ? t('chat.page.historyCount', { n }) : t('chat.page.historyFallback')
  return showConfirmDialog({
    title: t(`${texts}Title`),
    message: t(`${texts}Body`, { count }),
    confirmText: t(`${texts}Confirm`),
    cancelText: t('common.action.cancel'),
    tone: 'danger',
    icon: 'warning',
    defaultFocus: 'cancel',
  })
}
