import type { ChatFileRef, ChatImageRef } from '../../chatTurn'
import type { Frame } from '../frame'
import type { TurnMeta } from '../lifecycle/newTurn'
import { isFields, listOf, textOf } from '../wire'

export interface UserMessage {
  text: string
  expertName?: string
  images: ChatImageRef[]
  files: ChatFileRef[]
  meta: TurnMeta
}

/** What the user saw of a message that the agent tells. */
export function readUserMessage({ update: { content }, isHistory }: Frame): UserMessage {
  const text = Array.isArray(content)
    ? listOf(content)
        .map((block) => textOf(block.text) ?? '')
        .join('')
    : (textOf(isFields(content) ? content.text : content) ?? '')
  return { text, images: [], files: [], meta: { isHistory } }
}
