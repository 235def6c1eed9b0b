/*
 * Builds the record of a turn that has just begun: streaming, without blocks, and with the user's
 * message inside. Optional fields are left out when they are empty, so other code can test for
 * their mere presence.
 */
import type { ChatFileRef, ChatImageRef, ChatTurn, ChatUserMessage } from '../../chatTurn'
import { genTurnId } from '../ids'

type TurnFields = Pick<
  ChatTurn,
  | 'isHistory'
  | 'cardSource'
  | 'cardStage'
  | 'sourceImages'
  | 'sourceImageNames'
  | 'expertId'
  | 'expertAvatar'
  | 'expertRole'
>

/** What a turn is started with besides text, expert and attachments. */
export type TurnMeta = TurnFields &
  Pick<ChatUserMessage, 'inspirations' | 'skill' | 'canvasContext'>

/** Only the fields that say something: stored turns have no empty ones. */
function filled<Record extends object>(fields: Record): Partial<Record> {
  // Drops false, 0 and '' as well as empty lists: images of [] leave no images field, which lets
  // failTurn recognise an empty turn by !images.
  const says = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value))
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => says(value)),
  ) as Partial<Record>
}

export function newTurn(
  content: string,
  expertName?: string,
  images?: ChatImageRef[],
  files?: ChatFileRef[],
  { inspirations, skill, canvasContext, ...turnFields }: TurnMeta = {},
): ChatTurn {
  // One reading of the clock serves the message, its id and the turn, so they agree.
  const createdAt = Date.now()
  return {
    id: genTurnId(),
    userMessage: {
      id: `user_${createdAt}`,
      content,
      createdAt,
      ...filled({ images, files, inspirations, skill, canvasContext }),
    },
    blocks: [],
    status: 'streaming',
    artifacts: [],
    createdAt,
    ...filled({ expertName, ...turnFields }),
  }
}
