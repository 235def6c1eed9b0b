import { randomUUID } from 'node:crypto'
import { refusalText } from './refusalText'

export interface ToolRequest {
  id: string
  name: string
  arguments: string
}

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

interface Delta {
  content?: string | null
  reasoning_content?: string | null
  reasoning?: string | null
  tool_calls?: Array<{
    /** Some endpoints leave it out and send each call in one piece. */
    index?: number
    id?: string
    function?: { name?: string; arguments?: string }
  }>
}

interface Chunk {
  choices?: Array<{ delta?: Delta; finish_reason?: string | null }>
  error?: { message?: string }
  /** The endpoint has said that nothing more comes. */
  isLast?: boolean
}

async function* linesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const bytes of body as unknown as AsyncIterable<Uint8Array>) {
    const lines = (rest + decoder.decode(bytes, { stream: true })).split(/\r?\n/)
    rest = lines.pop()!
    yield* lines
  }
  yield rest
}

async function* events(body: ReadableStream<Uint8Array>): AsyncGenerator<Chunk> {
  for await (const line of linesOf(body)) {
    const data = /^data:\s*(.+)$/.exec(line)?.[1]
    if (data === '[DONE]') return yield { isLast: true }
    if (data) yield JSON.parse(data) as Chunk
  }
}

/** One streamed answer of a model behind an OpenAI-compatible endpoint. */
export async function streamChat(
  { url, key, model }: ModelSettings,
  request: { messages: ModelMessage[]; tools: unknown[]; signal: AbortSignal },
  heard: { text(piece: string): void; thought(piece: string): void },
): Promise<ModelReply> {
  const { signal, ...body } = request
  const response = await fetch(`${url.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
    body: JSON.stringify({ model, stream: true, ...body }),
    signal,
  })
  if (!response.ok || !response.body)
    throw new Error(refusalText(response.status, await response.text()))

  const reply: ModelReply = { text: '', toolCalls: [], finishReason: '' }
  let isWhole = false
  for await (const { choices, error, isLast } of events(response.body)) {
    if (error) throw new Error(error.message ?? 'The model reported an error')
    const [choice] = choices ?? []
    const {
      content,
      reasoning_content: reasoning,
      reasoning: other,
      tool_calls: calls,
    } = choice?.delta ?? {}
    if (reasoning || other) heard.thought((reasoning || other)!)
    if (content) {
      reply.text += content
      heard.text(content)
    }
    for (const { index = reply.toolCalls.length, id, function: part } of calls ?? []) {
      const call = (reply.toolCalls[index] ??= { id: id || randomUUID(), name: '', arguments: '' })
      // Some endpoints repeat the name with every piece of the arguments.
      if (part?.name !== call.name) call.name += part?.name ?? ''
      call.arguments += part?.arguments ?? ''
    }
    reply.finishReason = choice?.finish_reason ?? reply.finishReason
    isWhole ||= Boolean(isLast || reply.finishReason)
  }
  if (!isWhole) throw new Error('The model broke off its answer')
  return reply
}
