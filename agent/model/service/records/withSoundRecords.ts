import { ReadableStream as ByteStream } from 'node:stream/web'
import type { Fields } from './fields'

type Mend = (record: Fields) => Fields

/** Each record is one line, and ends with an empty one, which some leave out. */
function soundLine(line: string, mend: Mend): string {
  if (!line.startsWith('data:')) return ''
  const data = line.slice('data:'.length).trim()
  try {
    return `data: ${JSON.stringify(mend(JSON.parse(data)))}\n\n`
  } catch {
    return `data: ${data}\n\n`
  }
}

async function* soundLines(body: ReadableStream<Uint8Array>, mend: Mend) {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const bytes of body as unknown as AsyncIterable<Uint8Array>) {
    const lines = (rest + decoder.decode(bytes, { stream: true })).split('\n')
    rest = lines.pop()!
    const sound = lines.map((line) => soundLine(line, mend)).join('')
    if (sound) yield Buffer.from(sound)
  }
  yield Buffer.from(soundLine(rest, mend))
}

/**
 * Brings answers into the form that the library reads: it fails them as a whole for what services add,
 * leave out or say in their own way.
 */
export const withSoundRecords =
  (fetch: typeof globalThis.fetch, mend: Mend): typeof globalThis.fetch =>
  async (address, options) => {
    const response = await fetch(address, options)
    if (!response.ok || !response.body) return response
    const lines = soundLines(response.body, mend)
    return new Response(ByteStream.from(lines) as ReadableStream, response)
  }
