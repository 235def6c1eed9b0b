import type { ChatMessage } from './chatShell'

export interface BackgroundSession {
  sessionId: string
  taskId: string
  sourceType: 'chat' | 'expert' | (string & {})
  /** Of the conversation. */
  sourceId: string
  /** What the end of the session stores. */
  messages: ChatMessage[]
  isComplete: boolean
  resultSubtype?: string
}

type Content = string | Array<{ type?: string; text?: string }>

/** A message of the earlier chat's agent; nothing about it is certain. */
export interface StreamMessage {
  type?: string
  subtype?: string
  event?: { type?: string; delta?: { type?: string; text?: string } }
  content?: Content
  message?: { content?: Content }
  topic?: unknown
  error?: string
}

export const assistantMessage = (content: string): ChatMessage => ({
  role: 'assistant',
  content,
  time: Date.now(),
})

/** What a piece of the stream adds to the answer. */
export function textDeltaOf({ event }: StreamMessage): string {
  const isText = event?.type === 'content_block_delta' && event.delta?.type === 'text_delta'
  return (isText && event.delta?.text) || ''
}

export function extractAssistantText(message: StreamMessage): string {
  const content = message.content?.length ? message.content : message.message?.content
  if (typeof content === 'string') return content
  if (!Array.isArray(content)) return ''
  return content
    .filter(({ type, text }) => type === 'text' && text)
    .map(({ text }) => text)
    .join('\n')
}
