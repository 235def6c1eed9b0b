/*
 * Prepares remembered messages for the service that is asked now. Steps from another service lose
 * their reasoning and provider options first; then messages left empty are dropped, and pictures
 * become text if the model can't see them.
 */
import type { ImagePart, ModelMessage } from 'ai'
import type { MemoryStep } from '../session/memory'

export const BLIND = 'this model sees no pictures'

/** Signatures and other marks hold only where they were made. */
function withoutMarks(message: ModelMessage): ModelMessage {
  if (message.role !== 'assistant' || typeof message.content === 'string') return message
  // A message that held nothing but reasoning ends up with an empty list here, which `recall`
  // filters out afterwards.
  const content = message.content
    .filter(({ type }) => type !== 'reasoning')
    .map((part) => ({ ...part, providerOptions: undefined }))
  return { ...message, content }
}

export function withoutPictures(
  message: ModelMessage,
  reason: string,
  isLeftOut: (picture: ImagePart) => boolean = () => true,
): ModelMessage {
  // Only user messages with a list of parts are changed; the rest come back as the same object.
  if (message.role !== 'user' || typeof message.content === 'string') return message
  const content = message.content.map((part) =>
    part.type === 'image' && isLeftOut(part)
      ? { type: 'text' as const, text: `(A picture: ${reason})` }
      : part,
  )
  return { ...message, content }
}

/** What a service is told of earlier turns, whoever answered them. */
export const recall = (
  steps: readonly MemoryStep[],
  service: string,
  seesPictures: boolean,
): ModelMessage[] =>
  steps
    .flatMap((step) => (step.service === service ? step.messages : step.messages.map(withoutMarks)))
    .filter(({ content }) => content.length > 0)
    .map((message) => (seesPictures ? message : withoutPictures(message, BLIND)))
