import { ReadableStream as ByteStream } from 'node:stream/web'
import { endless, ModelFailure, unreachable } from './failure'
import { connectionReason, pageReason, refusalText } from './reasons'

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

const brokenOff = (reason?: string) =>
  new ModelFailure(reason ? `模型中断了回答：${reason}` : '模型中断了回答', 'hiccup')

const streamOf = (bytes: AsyncIterable<Uint8Array>) => ByteStream.from(bytes) as ReadableStream

/** Kept apart from the answer: one that is whole stands, however its connection ends. */
export function watchConnection(alive: () => void) {
  /** The service has said that nothing more comes; some give no other sign of it. */
  let isDone = false
  let failure: ModelFailure | undefined

  async function* read(body: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    try {
      for await (const bytes of body) {
        alive()
        isDone ||= Buffer.from(bytes).includes('data: [DONE]')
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
    /** Of an answer that isn't whole. */
    failure: () => failure ?? brokenOff(),
    async fetch(...[address, options]: Parameters<typeof fetch>): Promise<Response> {
      // The key is for this address alone.
      const response = await fetch(address, { ...options, redirect: 'error' }).catch(
        (error: unknown) => {
          options?.signal?.throwIfAborted()
          throw unreachable(error)
        },
      )
      if (!response.body) return response
      const body = untilTooLarge(response.body)
      const whole = () => new Response(streamOf(body), response)
      if (!response.ok) return whole()
      // Some services refuse with a status that says all is well, and so does any page at a wrong address.
      const type = response.headers.get('content-type') ?? ''
      if (type.includes('html')) throw new ModelFailure(pageReason(await whole().text()), 'final')
      if (type.includes('json'))
        throw new ModelFailure(refusalText(response.status, await whole().text()), 'final')
      return new Response(streamOf(read(body)), response)
    },
  }
}
