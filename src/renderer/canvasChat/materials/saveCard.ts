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

type Expert = NonNullable<ReturnType<typeof resolveExpert>>

const metaOf = (card: SaveCardInput) => ({
  card_stage: card.cardStage || card.card_stage || '',
  source_images: textsOf(card.sourceImages ?? card.source_images),
})

const nodeIdOf = ({ node }: { node?: { id?: string | number } }) =>
  node?.id === undefined ? undefined : String(node.id)

function requestFor({ title, content }: SaveCardInput, x: number, y: number) {
  const place = { position_x: x, position_y: y, width: CARD_WIDTH }
  return { source_node_ids: [], result: { title, content }, ...place }
}

type CardRequest = ReturnType<typeof requestFor>

/** Stores a card of the chat where it was dropped on the board. */
export const createCardSaver = (state: CanvasChatState) => {
  const { canvasId } = state

  async function storeQuestion(card: SaveCardInput, request: CardRequest): Promise<SavedCard> {
    const question_items = card.questionItems ?? card.question_items ?? []
    const meta = { ...metaOf(card), question_items }
    return { nodeId: nodeIdOf(await saveQuestion(canvasId, { ...request, meta })) }
  }

  async function storeCritique(
    card: SaveCardInput,
    request: CardRequest,
    { id, name, icon, role }: Expert,
  ): Promise<SavedCard> {
    const reply = await saveCritique(canvasId, {
      expert_id: Number(id),
      expert_name: name,
      expert_color: EXPERT_COLOR,
      expert_tint: EXPERT_TINT,
      ...request,
      meta: { expert_icon: icon, expert_role: role, ...metaOf(card) },
    })
    return { nodeId: nodeIdOf(reply), expertName: name, expertIcon: icon, expertRole: role }
  }

  return async (
    card: SaveCardInput | undefined,
    x: number,
    y: number,
  ): Promise<SavedCard | NeedsExpert | undefined> => {
    if (!card) return undefined
    const kind = card.card_source || card.kind
    const expert = kind === 'critique' ? resolveExpert(card, state) : undefined
    if (kind === 'critique' && !expert) return { __needExpert: true }
    const event = { name: 'canvas_ai_card_generated', canvas_id: String(canvasId) }
    const request = requestFor(card, x, y)
    try {
      const saved = await (expert
        ? storeCritique(card, request, expert)
        : storeQuestion(card, request))
      reportBusiness({
        ...event,
        card_source: kind || 'question',
        status: 'success',
        ...(expert && { expert_id: expert.id }),
        node_id: saved.nodeId ?? '',
      })
      return saved
    } catch (error) {
      const error_msg = (error as Error).message
      reportBusiness({ ...event, card_source: kind ?? '', status: 'fail', error_msg })
      console.warn('[useCanvasChatWorkspace] card not saved:', error)
      return undefined
    }
  }
}
