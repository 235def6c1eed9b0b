import { randomUUID } from 'node:crypto'
import { useTool } from '../tools/useTool'
import type { Agent, StopReason, ToolRequest, Turn } from '../types'
import { say, think } from '../updates'
import { assistantMessage, messagesFor, toolMessage } from './messages'
import type { ModelSettings } from './settings'
import { streamAnswer } from './streamAnswer'

const MAX_ROUNDS = 100

/** Told with what came of its calls, the last of which ends in its middle. */
const CUT_OFF = '\n(Your answer was cut off: it was too long. Write long files in parts.)'

const STOP_REASONS: Record<string, StopReason> = {
  length: 'max_tokens',
  'content-filter': 'refusal',
}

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
  const { model, seesPictures = true, contextWindow: size } = settings

  async function run(turn: Turn): Promise<StopReason> {
    const messages = await messagesFor(turn, seesPictures)
    const { systemPrompt: system, tools, signal } = turn
    for (let round = 0; round < MAX_ROUNDS; round++) {
      const messageId = randomUUID()
      const reply = await streamAnswer(
        settings,
        { system, messages, tools, signal },
        {
          text: (piece) => say(turn, piece, messageId),
          thought: (piece) => think(turn, piece),
        },
      )
      const { toolCalls: calls, usedTokens: used } = reply
      if (size && used) turn.emit({ sessionUpdate: 'usage_update', used, size })
      if (calls.length === 0) {
        const reason = STOP_REASONS[reply.finishReason]
        // After its tools a model may have nothing to add; a turn without anything looks like one that was stopped.
        if (!reason && round === 0 && !reply.text.trim()) throw new Error('模型没有给出回答')
        return reason ?? 'end_turn'
      }
      messages.push(assistantMessage(reply.text, calls, reply.thoughts))
      const hint = reply.finishReason === 'length' ? CUT_OFF : ''
      for (const call of calls)
        messages.push(toolMessage(call.id, call.name, (await runTool(turn, call)) + hint))
    }
    return 'max_turn_requests'
  }

  return { models: [{ id: model, name: model, supportsImages: seesPictures }], run }
}
