import { vi } from 'vitest'
import { AGENT_METHODS, CONNECTION_ID_HEADER } from '../../src/shared/session'
import type { AgentMessage } from '../../src/shared/session'

/** What an agent answers to a request, and on which of the two ways. */
export interface ScriptedAnswer {
  body?: unknown
  status?: number
  stream?: Partial<AgentMessage>
}

const opened = { sessionId: 's1' }

/** An agent in place of the network: it says what a test gives it, to every stream that is open. */
export function scriptAgent(answers: Record<string, (id: AgentMessage['id']) => ScriptedAnswer>) {
  const streams: Array<ReadableStreamDefaultController<Uint8Array>> = []
  const encoder = new TextEncoder()

  function tell(message: Partial<AgentMessage>): void {
    const line = encoder.encode(`data: ${JSON.stringify({ jsonrpc: '2.0', ...message })}\n\n`)
    for (const stream of streams) stream.enqueue(line)
  }

  function openStream(signal: AbortSignal): Response {
    const body = new ReadableStream<Uint8Array>({
      start(controller) {
        streams.push(controller)
        signal.addEventListener('abort', () => {
          streams.splice(streams.indexOf(controller), 1)
          controller.error(signal.reason)
        })
      },
    })
    return new Response(body, { headers: { [CONNECTION_ID_HEADER]: `c${streams.length}` } })
  }

  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, init = {}) => {
    if (init.method !== 'POST') return openStream(init.signal!)
    const { id, method = '' } = JSON.parse(String(init.body)) as AgentMessage
    const isOpening = /^(initialize|session\/(new|load))$/.test(method)
    const usual: ScriptedAnswer = isOpening ? { body: { id, result: opened } } : { status: 202 }
    const { body, status, stream } = answers[method]?.(id) ?? usual
    if (stream) tell(stream)
    return new Response(body === undefined ? null : JSON.stringify(body), { status })
  })
  return {
    tell,
    say: (text: string) =>
      tell({
        method: AGENT_METHODS.update,
        params: {
          sessionId: opened.sessionId,
          update: { sessionUpdate: 'agent_message_chunk', content: { type: 'text', text } },
        },
      }),
  }
}
