import { randomUUID } from 'node:crypto'
import type { Agent, PromptBlock, StopReason, Turn } from '../types'
import { promptText } from '../types'
import { say, think } from '../updates'
import { streamChat } from './chatStream'
import type { ModelMessage, ModelSettings } from './chatStream'
import { runTool, toolDefinitions } from './tools'

const MAX_ROUNDS = 40

const INSTRUCTIONS = `You are an assistant for design work and design teaching.
You work in the folder /workspace with the tools that you are given, and put results there as files.
Answer in the language of the user, briefly, and say where the results are.`

function userContent(prompt: PromptBlock[]): unknown {
  const images = prompt.filter((block) => block.type === 'image' && (block.data || block.uri))
  const text = promptText(prompt.filter((block) => block.type !== 'image'))
  if (images.length === 0) return text
  const toUrl = ({ data, uri, mimeType = 'image/png' }: PromptBlock) =>
    data ? `data:${mimeType};base64,${data}` : uri
  return [
    { type: 'text', text },
    ...images.map((image) => ({ type: 'image_url', image_url: { url: toUrl(image) } })),
  ]
}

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
    const messages: ModelMessage[] = [
      { role: 'system', content: [INSTRUCTIONS, turn.systemPrompt].filter(Boolean).join('\n\n') },
      ...turn.history,
      { role: 'user', content: userContent(turn.prompt) },
    ]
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
