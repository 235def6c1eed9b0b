import { createNode, saveCritique, saveQuestion } from '../../../canvasRequests'
import type { NewCard } from '../../../records'

/** What was written in the chat is stored in ways of its own. */
export function createCard(canvasId: number, { signer, ...card }: NewCard) {
  if (card.node_type !== 'ai_card') return createNode(canvasId, card)
  const { title = '', content = '', position_x, position_y, width = 0 } = card
  // The backend adds these itself.
  const { card_source: _source, expert_name: _name, ...meta } = card.meta ?? {}
  const request = {
    source_node_ids: [],
    result: { title, content },
    position_x,
    position_y,
    width,
    meta,
  }
  return signer
    ? saveCritique(canvasId, { ...signer, ...request })
    : saveQuestion(canvasId, request)
}
