import type { AgentMessage } from '../../../../shared/session'

/** Calls back for each message of an agent's event stream, in order, until it ends. */
export async function readEventStream(
  body: ReadableStream<Uint8Array>,
  onMessage: (message: AgentMessage) => void,
): Promise<void> {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const chunk of body as unknown as AsyncIterable<Uint8Array>) {
    const text = decoder.decode(chunk, { stream: true })
    rest += text
    // A long line comes in many pieces; it is looked at when it is whole.
    if (!text.includes('\n')) continue
    const lines = rest.split('\n')
    rest = lines.pop()!
    for (const line of lines) {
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
