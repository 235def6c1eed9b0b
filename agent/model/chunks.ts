import { connectionReason } from './reasons'

export interface Delta {
  content?: unknown
  reasoning_content?: unknown
  reasoning?: unknown
  tool_calls?: Array<{
    /** Some endpoints leave it out and send each call in one piece. */
    index?: number
    id?: string
    function?: { name?: string; arguments?: string }
  }>
}

export interface Chunk {
  choices?: Array<{ delta?: Delta; finish_reason?: string | null }>
  error?: unknown
  /** The endpoint has said that nothing more comes. */
  isLast?: boolean
}

async function* linesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder()
  let rest = ''
  try {
    for await (const bytes of body as unknown as AsyncIterable<Uint8Array>) {
      const lines = (rest + decoder.decode(bytes, { stream: true })).split(/\r?\n/)
      rest = lines.pop()!
      yield* lines
    }
  } catch (error) {
    throw new Error(`The model broke off its answer: ${connectionReason(error)}`)
  }
  yield rest
}

/** The pieces of a streamed answer. */
export async function* chunksOf(body: ReadableStream<Uint8Array>): AsyncGenerator<Chunk> {
  for await (const line of linesOf(body)) {
    const data = /^data:\s*(.+)$/.exec(line)?.[1]
    if (data === '[DONE]') return yield { isLast: true }
    if (data) yield JSON.parse(data) as Chunk
  }
}

/** Some endpoints send a text in parts. */
export function textOf(content: unknown): string {
  if (typeof content === 'string') return content
  if (Array.isArray(content)) return content.map(textOf).join('')
  return textOf((content as { text?: unknown } | null | undefined)?.text ?? '')
}
