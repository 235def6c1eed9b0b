import { randomUUID } from 'node:crypto'
import type { Agent, StopReason, Turn } from '../types'
import { say, think } from '../updates'
import { streamChat } from './chatStream'
import type { ModelSettings } from './chatStream'
import { messagesFor } from './messages'
import { runTool, toolDefinitions } from './tools'

const MAX_ROUNDS = 40

const STOP_REASONS: Record<string, StopReason> = {
  length: 'max_tokens',
  content_filter: 'refusal',
}

/** Endpoints refuse a conversation in which a call has broken arguments. */
function readableArguments(text: string): string {
  try {
    JSON.parse(text)
    return text
  } catch {
    return '{}'
  }
}

/** A turn loop: the model answers or asks for tools, until it has no more to ask for. */
export function createModelAgent(settings: ModelSettings): Agent {
  async function run(turn: Turn): Promise<StopReason> {
    const messages = await messagesFor(turn)
    for (let round = 0; round < MAX_ROUNDS; round++) {
      const messageId = randomUUID()
      const reply = await streamChat(
        settings,
        { messages, tools: toolDefinitions, signal: turn.signal },
        {
          text: (piece) => say(turn, piece, messageId),
          thought: (piece) => think(turn, piece),
        },
      )
      const calls = reply.toolCalls.filter(Boolean)
      if (calls.length === 0) return STOP_REASONS[reply.finishReason] ?? 'end_turn'
      messages.push({
        role: 'assistant',
        content: reply.text || null,
        tool_calls: calls.map(({ id, name, arguments: args }) => ({
          id,
          type: 'function',
          function: { name, arguments: readableArguments(args) },
        })),
      })
      for (const call of calls) {
        const content = await runTool(turn, call.name, call.arguments)
        turn.signal.throwIfAborted()
        messages.push({ role: 'tool', tool_call_id: call.id, content })
      }
    }
    return 'max_turn_requests'
  }

  const { model } = settings
  return { models: [{ id: model, name: model, supportsImages: true }], run }
}
