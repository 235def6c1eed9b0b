/*
 * Deletes the selected cards, either at once or after a confirmation. Both ways leave out stage
 * columns and end in deleteCards, which takes the cards off the board before it asks the backend
 * and shows a toast if that fails.
 */
import { ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { BoardNode } from '../../../canvasData/board/types'
import { showToast } from '../../../ui'
import type { EditorBoard } from '../types'
import { isColumn } from '../stages/columnNodes'
import { useConfirmation } from '../useConfirmation'

/** Takes cards off the board for good. Stage columns can only be hidden. */
export function useDeletion({ persist, removeNodes, selectedNodes }: EditorBoard) {
  const { t } = useI18n()
  const question = useConfirmation()
  const askedCount = ref(0)
  // Read anew at each call, so it follows the selection.
  const selectedCards = () => selectedNodes.value.filter((node) => !isColumn(node))

  async function deleteCards(cards: BoardNode[]): Promise<void> {
    const ids = cards.map(({ id }) => id)
    if (!ids.length) return
    removeNodes(ids)
    try {
      await (ids.length > 1
        ? persist.persistBatchDeleteNodes(ids)
        : persist.persistDeleteNode(ids[0]!))
    } catch (error) {
      const { message } = error as Error
      console.error('[CanvasEditor] persistDeleteNode failed:', message)
      const msg = message || t('canvas.errors.retry')
      showToast(t('canvas.errors.deleteFailed', { msg }), 'error')
    }
  }

  return {
    askedCount,
    isAsked: question.isAsked,
    agree: question.agree,
    deleteSelected: () => deleteCards(selectedCards()),
    async askAndDelete(): Promise<void> {
      // Taken before the question, so that the cards deleted are the ones counted, even if the
      // selection changes meanwhile. With none, no question is asked.
      const cards = selectedCards()
      askedCount.value = cards.length
      if (cards.length && (await question.ask())) await deleteCards(cards)
    },
  }
}
