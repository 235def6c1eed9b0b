import type { AgentMessage } from '../../../../shared/session'
import type { StreamLife } from './streamLife'

/** Calls back for each message of an agent's event stream, in order, until it ends. */
export async function readEventStream(
  body: ReadableStream<Uint8Array>,
  onMessage: (message: AgentMessage) => void,
  life?: StreamLife,
): Promise<void> {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const chunk of body as unknown as AsyncIterable<Uint8Array>) {
    life?.heard()
    const text = decoder.decode(chunk, { stream: true })
    rest += text
    // A long line comes in many pieces; it is looked at when it is whole.
    if (!text.includes('\n')) continue
    const lines = rest.split('\n')
    rest = lines.pop()!
    for (const line of lines) {
      if (line.startsWith(':')) life?.readComment(line)
      const message = parse(line)
      if (message) onMessage(message)
    }
  }
}

function parse(line: string): AgentMessage | undefined {
  if (!line.startsWith('data: ')) return undefined
  try {
    const message = JSON.parse(line.slice(6)) as AgentMessage | null
    return message?.jsonrpc === '2.0' ? message : undefined
  } catch {
    return undefined
  }
}
