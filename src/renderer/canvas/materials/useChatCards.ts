import type { SaveCardInput } from '../../canvasData/chat/types'
import type { BoardNode } from '../../canvasData/board/types'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import type { EditorBoard, Point } from '../editor/types'
import { toMaterial } from './toMaterial'

const WIDTH = 280

/** What passes between the board and the chat beside it. */
export function useChatCards(board: EditorBoard) {
  const chatOf = () => board.chatPanel.value?.chat

  function show(card: SaveCardInput, id: string, position: Point, stage: string, expert: object) {
    const questions = card.questionItems ?? []
    board.deselect()
    board.addNodes([
      {
        id,
        type: 'ai_card',
        position,
        style: { width: `${WIDTH}px` },
        selected: true,
        data: {
          card_source: card.kind,
          title: card.title,
          content: card.content,
          is_loading: false,
          expert_name: card.expertName || card.expert_name || '',
          expert_icon: card.expertIcon || card.expert_icon || '',
          expert_role: card.expertRole || card.expert_role || '',
          ...expert,
          source_images: card.sourceImages ?? card.source_images ?? [],
          width: WIDTH,
          stage,
          card_stage: card.cardStage || '',
          ...(questions.length && { question_items: questions }),
        },
      },
    ])
  }

  async function store(card: SaveCardInput, position: Point): Promise<void> {
    const stage = board.hitStage(position)
    const saved = await chatOf()?.saveCardToCanvas(card, position.x, position.y, stage)
    if (saved && '__needExpert' in saved)
      return showToast(t('canvas.material.critiqueNeedExpertInPanel'), 'warning')
    if (!saved?.nodeId) return showToast(t('canvas.material.cardSaveFailed'), 'error')
    const { nodeId, expertName, expertIcon, expertRole } = saved
    show(card, nodeId, position, stage, {
      ...(expertName && { expert_name: expertName }),
      ...(expertIcon && { expert_icon: expertIcon }),
      ...(expertRole && { expert_role: expertRole }),
    })
    // The chat stores the card without it.
    if (stage) board.persist.markNodeStageDirty(nodeId, stage)
    showToast(t('canvas.material.addedToCanvas'), 'success')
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
    async drop(written: string, position: Point): Promise<void> {
      if (!board.canAddCards()) return
      try {
        await store(JSON.parse(written) as SaveCardInput, position)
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
