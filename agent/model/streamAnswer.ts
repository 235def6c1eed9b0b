import type { ModelMessage, ProviderMetadata, TextStreamPart, ToolSet } from 'ai'
import type { Tool } from '../tools/tool'
import { answerLimit } from './answerLimit'
import { watchConnection } from './connection'
import { createKeyFilter, reasonWithoutKey } from './keyFilter'
import type { ModelCall, Thought } from './messages'
import { openModel } from './openModel'
import { failureText } from './reasons'
import type { ModelSettings } from './settings'

export interface ModelReply {
  text: string
  thoughts: Thought[]
  toolCalls: ModelCall[]
  finishReason: string
  /** What the model had in mind with its answer; 0 when the service doesn't tell. */
  usedTokens: number
}

export interface ModelRequest {
  system: string
  messages: ModelMessage[]
  tools: Tool[]
  signal: AbortSignal
}

export interface Listener {
  text(piece: string): void
  thought(piece: string): void
}

/** What the library says when the service gave no reason for its end. */
const NO_REASONS = new Set(['error', 'other'])

async function open(
  settings: ModelSettings,
  { system, messages, tools, signal }: ModelRequest,
  fetch: typeof globalThis.fetch,
): Promise<AsyncIterable<TextStreamPart<ToolSet>>> {
  const { jsonSchema, streamText } = await import('ai')
  // It would write them to the output, which belongs to others.
  globalThis.AI_SDK_LOG_WARNINGS = false
  const definitions = tools.map(({ name, description, properties, required }) => [
    name,
    { description, inputSchema: jsonSchema({ type: 'object', properties, required }) },
  ])
  return streamText({
    model: await openModel(settings, fetch),
    ...(system && { system }),
    messages,
    tools: Object.fromEntries(definitions) as ToolSet,
    maxOutputTokens: answerLimit(settings, { system, messages }),
    maxRetries: 0,
    abortSignal: signal,
    onError: () => {},
  }).fullStream
}

async function readAnswer(
  settings: ModelSettings,
  request: ModelRequest,
  heard: Listener,
): Promise<ModelReply> {
  const reply: ModelReply = {
    text: '',
    thoughts: [],
    toolCalls: [],
    finishReason: '',
    usedTokens: 0,
  }
  const connection = watchConnection()
  const thought = createKeyFilter(settings.key, heard.thought)
  const text = createKeyFilter(settings.key, (piece) => {
    reply.text += piece
    heard.text(piece)
  })
  /** By the marks of this protocol services find what they have stored, and many store nothing. */
  const marksOf = ({ providerMetadata }: { providerMetadata?: ProviderMetadata }) =>
    settings.api === 'openai-responses' ? undefined : providerMetadata
  let isWhole = false
  const { InvalidResponseDataError } = await import('ai')
  try {
    for await (const part of await open(settings, request, connection.fetch)) {
      if (part.type === 'reasoning-start')
        reply.thoughts.push({ text: '', providerOptions: marksOf(part) })
      if (part.type === 'reasoning-delta') {
        const last = reply.thoughts.at(-1)!
        last.text += part.text
        last.providerOptions = marksOf(part) ?? last.providerOptions
        thought.push(part.text)
      }
      if (part.type === 'text-delta') text.push(part.text)
      if (part.type === 'tool-call') {
        const { toolCallId: id, toolName: name, input } = part
        // Broken arguments come as the text that they are.
        const args = typeof input === 'string' ? input : JSON.stringify(input)
        reply.toolCalls.push({ id, name, arguments: args, providerOptions: marksOf(part) })
      }
      // An end without a reason is judged below.
      if (part.type === 'error' && !InvalidResponseDataError.isInstance(part.error))
        throw new Error(failureText(part.error))
      if (part.type === 'finish-step') {
        reply.finishReason = part.finishReason
        reply.usedTokens = part.usage.totalTokens ?? 0
        isWhole = Boolean(part.rawFinishReason) || !NO_REASONS.has(part.finishReason)
      }
    }
  } finally {
    thought.end()
    text.end()
  }
  request.signal.throwIfAborted()
  if (isWhole || connection.isDone()) return reply
  const reason = connection.failure()
  throw new Error(reason ? `模型中断了回答：${reason}` : '模型中断了回答')
}

/** One streamed answer of a model. */
export async function streamAnswer(
  settings: ModelSettings,
  request: ModelRequest,
  heard: Listener,
): Promise<ModelReply> {
  try {
    return await readAnswer(settings, request, heard)
  } catch (error) {
    throw new Error(reasonWithoutKey((error as Error).message, settings.key))
  }
}
