import type { ImagePart, ModelMessage } from 'ai'

export const picturesIn = ({ content }: ModelMessage): ImagePart[] =>
  typeof content === 'string' ? [] : content.filter((part) => part.type === 'image')

/** A message with text in place of its pictures, or of some of them. */
export function withoutPictures(
  message: ModelMessage,
  reason: string,
  isLeftOut: (picture: ImagePart) => boolean = () => true,
): ModelMessage {
  if (message.role !== 'user' || typeof message.content === 'string') return message
  if (!picturesIn(message).some(isLeftOut)) return message
  const content = message.content.map((part) =>
    part.type === 'image' && isLeftOut(part)
      ? { type: 'text' as const, text: `(A picture: ${reason})` }
      : part,
  )
  const texts = content.flatMap((part) => (part.type === 'text' ? part.text : []))
  // Models that see nothing often take no message in parts.
  return { ...message, content: texts.length < content.length ? content : texts.join('\n\n') }
}
