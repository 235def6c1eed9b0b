import { randomUUID } from 'node:crypto'
import { chunksOf, textOf } from './chunks'
import type { Delta } from './chunks'
import { createKeyFilter, withoutKey } from './keyFilter'
import { connectionReason, reasonIn, refusalText } from './reasons'
import type { ToolRequest } from '../types'

export interface ModelMessage {
  role: 'system' | 'user' | 'assistant' | 'tool'
  content: unknown
  tool_calls?: unknown[]
  tool_call_id?: string
}

export interface ModelSettings {
  url: string
  key: string
  model: string
}

export interface ModelReply {
  text: string
  toolCalls: ToolRequest[]
  finishReason: string
}

export interface ChatRequest {
  messages: ModelMessage[]
  tools: unknown[]
  signal: AbortSignal
}

export interface Listener {
  text(piece: string): void
  thought(piece: string): void
}

async function request({ url, key, model }: ModelSettings, { signal, ...body }: ChatRequest) {
  const response = await fetch(`${url.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
    body: JSON.stringify({ model, stream: true, ...body }),
    signal,
  }).catch((error: unknown) => {
    throw new Error(`The model can't be reached: ${connectionReason(error)}`)
  })
  if (response.ok && response.body) return response.body
  throw new Error(refusalText(response.status, await response.text()))
}

function addToolCalls(known: ToolRequest[], { tool_calls: pieces }: Delta): void {
  for (const { index = known.length, id, function: part } of pieces ?? []) {
    const call = (known[index] ??= { id: id || randomUUID(), name: '', arguments: '' })
    // Some endpoints repeat the name with every piece of the arguments.
    if (part?.name !== call.name) call.name += part?.name ?? ''
    call.arguments += part?.arguments ?? ''
  }
}

async function readAnswer(
  body: ReadableStream<Uint8Array>,
  key: string,
  heard: Listener,
): Promise<ModelReply> {
  const reply: ModelReply = { text: '', toolCalls: [], finishReason: '' }
  const thought = createKeyFilter(key, heard.thought)
  const text = createKeyFilter(key, (piece) => {
    reply.text += piece
    heard.text(piece)
  })
  let isWhole = false
  try {
    for await (const { choices, error, isLast } of chunksOf(body)) {
      if (error) throw new Error(reasonIn(error) || 'The model reported an error')
      const { delta = {}, finish_reason: finish } = choices?.[0] ?? {}
      thought.push(textOf(delta.reasoning_content || delta.reasoning))
      text.push(textOf(delta.content))
      addToolCalls(reply.toolCalls, delta)
      reply.finishReason = finish ?? reply.finishReason
      isWhole ||= Boolean(isLast || reply.finishReason)
    }
  } catch (error) {
    if (!isWhole) throw error
  } finally {
    thought.end()
    text.end()
  }
  if (!isWhole) throw new Error('The model broke off its answer')
  return reply
}

/** One streamed answer of a model behind an OpenAI-compatible endpoint. */
export async function streamChat(
  settings: ModelSettings,
  chat: ChatRequest,
  heard: Listener,
): Promise<ModelReply> {
  try {
    return await readAnswer(await request(settings, chat), settings.key, heard)
  } catch (error) {
    // Endpoints like to repeat the key that they refuse.
    throw new Error(withoutKey((error as Error).message, settings.key))
  }
}
