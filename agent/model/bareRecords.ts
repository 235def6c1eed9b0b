import { ReadableStream as ByteStream } from 'node:stream/web'
import { reasonIn } from './reasons'

/** Some services count and keep alive in records of their own, which the library takes for errors. */
function withChoices(line: string): string {
  if (!/^data:\s*\{/.test(line) || /"choices"\s*:\s*\[/.test(line)) return line
  try {
    const record = JSON.parse(line.slice('data:'.length)) as object
    return reasonIn(record) ? line : `data: ${JSON.stringify({ ...record, choices: [] })}`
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
    for (const line of lines) yield Buffer.from(`${withChoices(line)}\n`)
  }
  yield Buffer.from(withChoices(rest))
}

/** Lets answers hold records without `choices` that report no error. */
export function withBareRecords(fetch: typeof globalThis.fetch): typeof globalThis.fetch {
  return async (address, options) => {
    const response = await fetch(address, options)
    if (!response.ok || !response.body) return response
    return new Response(ByteStream.from(amend(response.body)) as ReadableStream, response)
  }
}
