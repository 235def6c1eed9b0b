// Stored conversations are read back by these forms, so their letters are a format.
import type { CardSource } from '../../canvasData/chat/types'
import type { CanvasExpert } from '../workspace/types'
import type { SourceReferences } from './sourceReferences'

export interface UserQuery {
  message: string
  expertName?: string
  sources: SourceReferences
  /** A request for a card names its kind, stage and author as well. */
  card?: { source: CardSource; stage: string; expert?: CanvasExpert }
}

/** These three go as they are, so nothing in them may end the attribute. */
const plain = (value = '') => value.replaceAll('"', '”')

const listOf = (values: string[]) =>
  values.length > 0 ? encodeURIComponent(JSON.stringify(values)) : ''

export function buildUserQueryElement({ message, expertName, sources, card }: UserQuery): string {
  const { id = '', avatar = '', desc = '' } = card?.expert ?? {}
  const attributes = {
    expert_name: plain(expertName),
    card_source: card?.source,
    card_stage: plain(card?.stage),
    source_images: listOf(sources.images),
    source_image_names: listOf(sources.names),
    expert_id: encodeURIComponent(id),
    expert_avatar: encodeURIComponent(avatar),
    expert_role: encodeURIComponent(desc),
  }
  const written = Object.entries(attributes)
    .filter(([, value]) => value)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('')
  return `<user_query${written}>${message}</user_query>`
}
