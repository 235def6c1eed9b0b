import type { BoardNode } from '../../canvasData/board/types'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import { t } from '../../i18n'

const FALLBACK_TITLES: Partial<Record<BoardNode['type'], string>> = {
  note: 'canvas.material.fallbackNote',
  ai_card: 'canvas.material.fallbackAiCard',
}

/** A card as the chat takes it. */
export const toMaterial = ({ id, type, data }: BoardNode): CanvasMaterial => ({
  id,
  type,
  title: data.title || data.label || t(FALLBACK_TITLES[type] ?? 'canvas.material.fallbackImage'),
  imageUrl: data.meta?.image_url || data.image_url || '',
  stage: data.stage,
  ...(type !== 'image' && data.content && { content: data.content }),
  ...(type === 'ai_card' && data.card_source && { cardSource: data.card_source }),
  ...(data.image_id !== undefined && { imageId: String(data.image_id) }),
})
