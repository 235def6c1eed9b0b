import { saveCritique, saveQuestion } from '../../canvasData/canvasRequests'
import type { NeedsExpert, SaveCardInput, SavedCard } from '../../canvasData/chat/types'
import { reportBusiness } from '../../reporting/bizTracker'
import type { CanvasChatState, CanvasExpert } from '../workspace/types'

const CARD_WIDTH = 280
const EXPERT_COLOR = '#2563EB'
const EXPERT_TINT = '#EFF6FF'

/** The backend knows experts by number. */
function normalizeExpertId(id: string | number | undefined): string | undefined {
  if (typeof id === 'number') return Number.isFinite(id) ? String(Math.trunc(id)) : undefined
  return /^\d+$/.test(id?.trim() ?? '') ? id!.trim() : undefined
}

const textsOf = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((item) => typeof item === 'string') : []

/** Who signs a critique: whom it names, else the invited expert. */
function resolveExpert(card: SaveCardInput, { experts, confirmedExpert }: CanvasChatState) {
  const invited = confirmedExpert.value
  const name = (card.expert_name || card.expertName || invited?.name || '').trim()
  const named: CanvasExpert | undefined = experts.value.find((one) => name && one.name === name)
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

/** Stores a card of the chat where it was dropped on the board. */
export const createCardSaver =
  (state: CanvasChatState) =>
  async (
    card: SaveCardInput | undefined,
    x: number,
    y: number,
  ): Promise<SavedCard | NeedsExpert | undefined> => {
    if (!card) return undefined
    const kind = card.card_source || card.kind
    const { canvasId } = state
    const report = (fields: object) =>
      reportBusiness({
        name: 'canvas_ai_card_generated',
        canvas_id: String(canvasId),
        card_source: kind || 'question',
        ...fields,
      })
    const request = {
      source_node_ids: [],
      result: { title: card.title, content: card.content },
      position_x: x,
      position_y: y,
      width: CARD_WIDTH,
    }
    const meta = {
      card_stage: card.cardStage || card.card_stage || '',
      source_images: textsOf(card.sourceImages ?? card.source_images),
    }
    const nodeIdOf = ({ node }: { node?: { id?: string | number } }) =>
      node?.id === undefined ? undefined : String(node.id)
    try {
      if (kind !== 'critique') {
        const question_items = card.questionItems ?? card.question_items ?? []
        const reply = await saveQuestion(canvasId, {
          ...request,
          meta: { ...meta, question_items },
        })
        const nodeId = nodeIdOf(reply)
        report({ status: 'success', node_id: nodeId ?? '' })
        return { nodeId }
      }
      const expert = resolveExpert(card, state)
      if (!expert) return { __needExpert: true }
      const { id, name, icon, role } = expert
      const reply = await saveCritique(canvasId, {
        expert_id: Number(id),
        expert_name: name,
        expert_color: EXPERT_COLOR,
        expert_tint: EXPERT_TINT,
        ...request,
        meta: { expert_icon: icon, expert_role: role, ...meta },
      })
      const nodeId = nodeIdOf(reply)
      report({ status: 'success', expert_id: id, node_id: nodeId ?? '' })
      return { nodeId, expertName: name, expertIcon: icon, expertRole: role }
    } catch (error) {
      report({ status: 'fail', card_source: kind ?? '', error_msg: (error as Error).message })
      console.warn('[useCanvasChatWorkspace] card not saved:', error)
      return undefined
    }
  }
