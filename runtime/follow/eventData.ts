/*
 * Translates the agent's updates into the data of the events that followers receive. These are
 * pure functions: the turn's number comes from the caller, because an update doesn't hold it.
 */
import { outputOf } from '../../agent'
import type { AgentUpdate, PromptBlock, UpdateRecord } from '../../agent'
import type { SessionEventData } from '../../src/shared/localRuntime'

type Said = SessionEventData['user/message']['content'][number]

/**
 * Text is passed on, and of the rest what isn't an image counts as a file, so a resource_link
 * becomes "file". Missing details become empty text or 0 bytes.
 */
function toSaid(block: PromptBlock): Said {
  if (block.type === 'text') return { type: 'text', text: block.text ?? '' }
  const { attachmentId = '', mimeType: mediaType = '', name = '', size: bytes = 0 } = block
  const attachment = { attachmentId, mediaType, name, bytes }
  return { type: block.type === 'image' ? 'image' : 'file', attachment }
}

export const userMessage = (turn: number, { content }: AgentUpdate) => ({
  turn,
  source: { kind: 'user' as const },
  content: (content as PromptBlock[]).map(toSaid),
})

/**
 * The tool's own name goes before the title, which stands in when meta has none. A call without
 * input has the arguments "{}".
 */
export const toolCall = (turn: number, { update, meta }: UpdateRecord) => ({
  turn,
  callId: String(update.toolCallId),
  name: meta?.toolName ?? String(update.title),
  arguments: JSON.stringify(update.rawInput ?? {}),
})

/**
 * The call's id stands both outside and in the message; it ties the result to its call.
 */
export function toolResult(turn: number, update: AgentUpdate): SessionEventData['tool/result'] {
  const callId = String(update.toolCallId)
  return {
    turn,
    callId,
    message: {
      toolCallId: callId,
      content: outputOf(update).map((text) => ({ type: 'text', text })),
      isError: update.status === 'failed',
    },
  }
}
