import { randomUUID } from 'node:crypto'
import type { Tool } from '../tools/tool'
import { useTool } from '../tools/useTool'
import type { Agent, StopReason, ToolRequest, Turn } from '../types'
import { say, think } from '../updates'
import { streamChat } from './chatStream'
import type { ModelSettings } from './chatStream'
import { assistantMessage, messagesFor, toolMessage } from './messages'

const MAX_ROUNDS = 100

const STOP_REASONS: Record<string, StopReason> = {
  length: 'max_tokens',
  content_filter: 'refusal',
}

const toDefinition = ({ name, description, properties, required }: Tool) => ({
  type: 'function',
  function: { name, description, parameters: { type: 'object', properties, required } },
})

/** What went wrong is told to the model, which may find another way. */
async function runTool(turn: Turn, { name, arguments: args }: ToolRequest): Promise<string> {
  turn.signal.throwIfAborted()
  try {
    return await useTool(turn, name, JSON.parse(args || '{}') ?? {})
  } catch (error) {
    turn.signal.throwIfAborted()
    return `Failed: ${(error as Error).message}`
  }
}

/** A turn loop: the model answers or asks for tools, until it has no more to ask for. */
export function createModelAgent(settings: ModelSettings): Agent {
  async function run(turn: Turn): Promise<StopReason> {
    const messages = await messagesFor(turn)
    const tools = turn.tools.map(toDefinition)
    for (let round = 0; round < MAX_ROUNDS; round++) {
      const messageId = randomUUID()
      const reply = await streamChat(
        settings,
        { messages, tools, signal: turn.signal },
        {
          text: (piece) => say(turn, piece, messageId),
          thought: (piece) => think(turn, piece),
        },
      )
      const calls = reply.toolCalls.filter(Boolean)
      if (calls.length === 0) return STOP_REASONS[reply.finishReason] ?? 'end_turn'
      messages.push(assistantMessage(reply.text, calls))
      for (const call of calls) messages.push(toolMessage(call.id, await runTool(turn, call)))
    }
    return 'max_turn_requests'
  }

  const { model } = settings
  return { models: [{ id: model, name: model, supportsImages: true }], run }
}
