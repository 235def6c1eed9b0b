/*
 * Builds what a user's bubble shows, and the data its turn carries, from one frame. The text
 * passes through a chain: attachments and canvas context are read first, then inspirations, then
 * the query envelope, whose content becomes the shown text. Fields of the envelope win over those
 * of the notification. The source images that come out of this choice are turned into attachments
 * and merged with the parsed ones.
 */
import type { NotificationMeta } from '../../../../shared/session'
import type { ChatFileRef, ChatImageRef } from '../../chatTurn'
import { debugLog } from '../../diagnostics/debugLog'
import { parseUserQueryText } from '../../prompts/envelope'
import type { UserQuery } from '../../prompts/envelope'
import { parseInspirationPrompt } from '../../prompts/inspirations'
import type { Frame } from '../frame'
import type { TurnMeta } from '../lifecycle/newTurn'
import { textOf } from '../wire'
import { parseUserMessageContent } from './parseUserMessageContent'
import { mergeImages, sourceMaterials, withoutSources } from './sourceMaterials'

export interface UserMessage {
  text: string
  expertName?: string
  images: ChatImageRef[]
  files: ChatFileRef[]
  meta: TurnMeta
}

/**
 * An id of 7 becomes "7", so ids and stages are text whichever way they were sent.
 */
const numberOrText = (value: unknown) => (typeof value === 'number' ? String(value) : textOf(value))

/**
 * The first list wins even if it is empty: from [] and ["a"] comes []. Items that are not text are
 * dropped.
 */
const textsIn = (...lists: unknown[]): string[] => {
  const list = lists.find((value) => Array.isArray(value)) as unknown[] | undefined
  return list?.filter((item) => typeof item === 'string') ?? []
}

/** The envelope of a message goes before what its notification says about it. */
function readTurnMeta(query: UserQuery, meta: NotificationMeta) {
  const { cardSource } = meta
  // Only these two values are taken from a notification; with another one the source stays
  // undefined unless the envelope names it.
  const isCard = cardSource === 'critique' || cardSource === 'question'
  return {
    cardSource: query.cardSource ?? (isCard ? cardSource : undefined),
    cardStage: query.cardStage ?? numberOrText(meta.cardStage ?? meta.card_stage),
    sourceImages:
      query.sourceImages ?? textsIn(meta.sourceImages, meta.source_images).filter(Boolean),
    sourceImageNames:
      query.sourceImageNames ?? textsIn(meta.sourceImageNames, meta.source_image_names),
    expertId: query.expertId ?? numberOrText(meta.expertId ?? meta.expert_id),
    expertAvatar: query.expertAvatar ?? textOf(meta.expertAvatar, meta.expert_avatar),
    expertRole: query.expertRole ?? textOf(meta.expertRole, meta.expert_role),
  }
}

/** What the user saw of a message that the agent tells. */
export function readUserMessage({ update, meta, isHistory }: Frame): UserMessage {
  const { text, images, files, canvasContext } = parseUserMessageContent(update.content, meta)
  const { text: prompt, inspirations } = parseInspirationPrompt(text)
  const query = parseUserQueryText(prompt)
  const turnMeta = readTurnMeta(query, meta)
  // This needs the finished turn data, because the lists may come from the envelope or from the
  // notification.
  const sources = sourceMaterials(turnMeta.sourceImages, turnMeta.sourceImageNames)
  debugLog('image', '[MsgStore] user message', () => ({ content: update.content, images, sources }))
  return {
    text: query.content,
    expertName: query.expertName ?? textOf(meta.expertName, meta.expert_name),
    images: mergeImages(images, sources.images),
    files: [...withoutSources(files, sources), ...sources.files],
    meta: { isHistory, ...turnMeta, inspirations, canvasContext },
  }
}
