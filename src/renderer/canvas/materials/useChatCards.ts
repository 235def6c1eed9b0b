import type { SaveCardInput } from '../../canvasData/chat/types'
import { toBoardNode } from '../../canvasData/board/readBoard'
import type { BoardNode } from '../../canvasData/board/types'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import type { EditorBoard, Point } from '../editor/types'
import { toMaterial } from './toMaterial'

/** What passes between the board and the chat beside it. */
export function useChatCards(board: EditorBoard) {
  const chatOf = () => board.chatPanel.value?.chat

  function store(card: SaveCardInput, position: Point): void {
    const id = `chat-card-${Date.now()}`
    const stage = board.hitStage(position)
    const answer = chatOf()?.saveCardToCanvas(card, position.x, position.y, (created) => {
      board.deselect()
      board.addNodes([{ ...toBoardNode({ ...created, id, stage }), selected: true }])
      const stored = board.persist.persistCreateNode(id, created)
      // Such cards are created without it.
      if (stage) board.persist.markNodeStageDirty(id, stage)
      showToast(t('canvas.material.addedToCanvas'), 'success')
      return stored
    })
    if (answer) showToast(t('canvas.material.critiqueNeedExpertInPanel'), 'warning')
  }

  function handOver(cards: BoardNode[], emptyText: string): void {
    const chat = chatOf()
    if (!chat) return
    if (!cards.length) return showToast(t(emptyText), 'warning')
    for (const material of cards.map(toMaterial)) chat.addMaterial(material)
    chat.chatVisible.value = board.isChatShown.value = true
  }

  return {
    /** A card that was dragged out of the chat, as it was written into the drag. */
    drop(written: string, position: Point): void {
      if (!board.canAddCards()) return
      try {
        store(JSON.parse(written) as SaveCardInput, position)
      } catch (error) {
        console.error('[CanvasEditor] drop card failed:', error)
        showToast(t('canvas.material.cardPersistFailed'), 'error')
      }
    },
    /** The selected cards; or all of a stage, where only stages are selected. */
    addSelected(): void {
      const selected = board.selectedNodes.value
      const cards = selected.filter(({ type }) => type !== 'container')
      const stageKey = selected[0]?.data.stage_key
      if (cards.length || !stageKey) handOver(cards, 'canvas.material.selectMaterialFirst')
      else handOver(board.getStageMaterials(stageKey), 'canvas.material.stageNoMaterial')
    },
  }
}
