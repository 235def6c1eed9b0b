import { ReadableStream as ByteStream } from 'node:stream/web'
import { reasonIn } from './reasons'

/**
 * The library takes for errors what some services send: records of their own, by which they count and
 * keep alive, and an "error" that is null.
 */
function withoutFalseErrors(line: string): string {
  const isSound = /"choices"\s*:\s*\[/.test(line) && !/"error"\s*:\s*null/.test(line)
  if (!/^data:\s*\{/.test(line) || isSound) return line
  try {
    const record = JSON.parse(line.slice('data:'.length)) as { choices?: unknown; error?: unknown }
    if (record.error === null) delete record.error
    if (!Array.isArray(record.choices) && !reasonIn(record)) record.choices = []
    return `data: ${JSON.stringify(record)}`
  } catch {
    return line
  }
}

async function* amend(body: ReadableStream<Uint8Array>): AsyncGenerator<Uint8Array> {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const bytes of body as unknown as AsyncIterable<Uint8Array>) {
    const lines = (rest + decoder.decode(bytes, { stream: true })).split('\n')
    rest = lines.pop()!
    for (const line of lines) yield Buffer.from(`${withoutFalseErrors(line)}\n`)
  }
  yield Buffer.from(withoutFalseErrors(rest))
}

/** Lets answers hold records that only look like errors. */
export function withBareRecords(fetch: typeof globalThis.fetch): typeof globalThis.fetch {
  return async (address, options) => {
    const response = await fetch(address, options)
    if (!response.ok || !response.body) return response
    return new Response(ByteStream.from(amend(response.body)) as ReadableStream, response)
  }
}
