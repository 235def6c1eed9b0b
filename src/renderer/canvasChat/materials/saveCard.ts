/*
 * Builds the board node for a chat card and passes it to the caller's `store`. A critique needs an
 * expert to sign it and is turned back without one; any other card is stored as a question. The
 * outcome of storing is reported later, after the saver has already returned.
 */
import type { CanvasChat, SaveCardInput } from '../../canvasData/chat/types'
import { reportBusiness } from '../../reporting/bizTracker'
import type { CanvasChatState, CanvasExpert } from '../workspace/types'

const CARD_WIDTH = 280
const EXPERT_COLOR = '#2563EB'
const EXPERT_TINT = '#EFF6FF'

/** The backend knows experts by number. */
function normalizeExpertId(id: string | number | undefined): string | undefined {
  // Gives whole digits or nothing: 12.9 becomes '12' and ' 42 ' becomes '42', while NaN, 'a7' and
  // a blank text give undefined, so that the next source of an id is tried.
  if (typeof id === 'number') return Number.isFinite(id) ? String(Math.trunc(id)) : undefined
  return /^\d+$/.test(id?.trim() ?? '') ? id!.trim() : undefined
}

const textsOf = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((item) => typeof item === 'string') : []

/** Who signs a critique: whom it names, else the invited expert. */
function resolveExpert(card: SaveCardInput, { experts, confirmedExpert }: CanvasChatState) {
  const invited = confirmedExpert.value
  const name = (card.expert_name || card.expertName || invited?.name || '').trim()
  // The check for `name` keeps an empty one from matching a listed expert whose name is empty too.
  const named: CanvasExpert | undefined = experts.value.find((one) => name && one.name === name)
  // The card's own id comes first, then that of the expert it names, then the invited one's. With
  // id '7' on the card and another expert invited, expert 7 signs if listed.
  const id = normalizeExpertId(card.expert_id ?? card.expertId) ?? named?.id ?? invited?.id
  if (!id) return undefined
  const expert = experts.value.find((one) => one.id === id) ?? named ?? invited
  return {
    id,
    name: expert?.name || name,
    icon: expert?.avatar || card.expert_icon || card.expertIcon || '',
    role: expert?.desc || card.expert_role || card.expertRole || '',
  }
}

/** Hands a card of the chat over to the board, complete as it is to be stored. */
export const createCardSaver = (state: CanvasChatState): CanvasChat['saveCardToCanvas'] => {
  const { canvasId } = state

  return (card, x, y, store) => {
    const kind = card.card_source || card.kind
    const isReview = kind === 'critique'
    const expert = isReview ? resolveExpert(card, state) : undefined
    // This comes before `store`, so an unsigned critique leaves neither a node nor a report; the
    // caller learns from the flag that an expert has to be chosen.
    if (isReview && !expert) return { __needExpert: true }
    const stored = store({
      node_type: 'ai_card',
      title: card.title,
      content: card.content,
      position_x: x,
      position_y: y,
      width: CARD_WIDTH,
      meta: {
        card_source: isReview ? kind : 'question',
        card_stage: card.cardStage || card.card_stage || '',
        source_images: textsOf(card.sourceImages ?? card.source_images),
        ...(expert
          ? { expert_icon: expert.icon, expert_role: expert.role, expert_name: expert.name }
          : { question_items: card.questionItems ?? card.question_items ?? [] }),
      },
      ...(expert && {
        signer: {
          expert_id: Number(expert.id),
          expert_name: expert.name,
          expert_color: EXPERT_COLOR,
          expert_tint: EXPERT_TINT,
        },
      }),
    })
    // The report carries the kind that the card came with, whereas the stored `card_source` knows
    // only 'critique' and 'question'.
    const report = (outcome: object) =>
      reportBusiness({
        name: 'canvas_ai_card_generated',
        canvas_id: String(canvasId),
        card_source: kind || 'question',
        ...outcome,
      })
    // Both outcomes are handled in one `then`, so a failed save ends in a report and not in an
    // unhandled rejection.
    stored.then(
      ({ id: node_id }) =>
        report({ status: 'success', ...(expert && { expert_id: expert.id }), node_id }),
      ({ message: error_msg }: Error) => report({ status: 'fail', error_msg }),
    )
    return undefined
  }
}
