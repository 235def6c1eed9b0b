import { ReadableStream as ByteStream } from 'node:stream/web'
import { brokenOff } from '../answer/failedEnd'
import { endless, ModelFailure, unreachable } from '../failure/failure'
import { readRefusal } from '../failure/readRefusal'
import { connectionReason, pageReason, refusalText } from '../failure/reasons'
import { withWholeSigns } from './wholeSigns'

/** With all that is wrapped around each word of it, the longest answer of any model is smaller. */
const MAX_BYTES = 64 * 1024 * 1024

async function* untilTooLarge(body: ReadableStream<Uint8Array>): AsyncGenerator<Uint8Array> {
  let size = 0
  for await (const bytes of body as unknown as AsyncIterable<Uint8Array>) {
    size += bytes.length
    if (size > MAX_BYTES) throw endless()
    yield bytes
  }
}

/** Some services call a stream by a wrong name, or answer all at once; undefined for what is no answer. */
function streamIn(text: string): string | undefined {
  if (/^\s*(?:data|event|id)?:/.test(text)) return text
  return /"choices"\s*:\s*\[/.test(text) ? `data: ${text.replace(/[\r\n]/g, '')}` : undefined
}

const streamOf = (bytes: AsyncIterable<Uint8Array>) => ByteStream.from(bytes) as ReadableStream

const END = /\ndata: ?\[DONE\]|"type": ?"message_stop"/
/** It may come in parts. */
const END_LENGTH = 30

/** Kept apart from the answer: one that is whole stands, however its connection ends. */
export function watchConnection(alive: () => void) {
  /** The service has said that nothing more comes; some give no other sign of it. */
  let isDone = false
  let failure: ModelFailure | undefined

  async function* read(body: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    try {
      let end = '\n'
      for await (const bytes of body) {
        alive()
        end = end.slice(-END_LENGTH) + Buffer.from(bytes).toString('latin1')
        isDone ||= END.test(end)
        yield bytes
      }
      // Some leave out the empty line that ends the last event.
      yield Buffer.from('\n\n')
    } catch (error) {
      failure = error instanceof ModelFailure ? error : brokenOff(connectionReason(error))
    }
  }

  return {
    isDone: () => isDone,
    hasBroken: () => failure !== undefined,
    /** Of an answer that isn't whole; another reason counts only where the connection held. */
    failure: (reason?: ModelFailure) => failure ?? reason ?? brokenOff(),
    async fetch(...[address, options]: Parameters<typeof fetch>): Promise<Response> {
      const body = withWholeSigns(String(options?.body))
      // The key is for this address alone.
      const response = await fetch(address, { ...options, body, redirect: 'error' }).catch(
        (error: unknown) => {
          options?.signal?.throwIfAborted()
          throw unreachable(error)
        },
      )
      if (!response.body) return response
      const answer = untilTooLarge(response.body)
      const whole = () => new Response(streamOf(answer), response)
      if (!response.ok) return whole()
      // Some services refuse with a status that says all is well, and so does any page at a wrong address.
      const type = response.headers.get('content-type') ?? ''
      if (type.includes('html'))
        throw new ModelFailure(pageReason(await whole().text()), { meaning: 'no answer' })
      if (!type.includes('json')) return new Response(streamOf(read(answer)), response)
      const text = await whole().text()
      const stream = streamIn(text)
      if (!stream) throw new ModelFailure(refusalText(response.status, text), readRefusal(text))
      return new Response(streamOf(read(ByteStream.from([Buffer.from(stream)]))), response)
    },
  }
}
