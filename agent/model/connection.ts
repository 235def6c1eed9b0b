import { ReadableStream as ByteStream } from 'node:stream/web'
import { ModelFailure, unreachable } from './failure'
import { connectionReason, refusalText } from './reasons'

/** Kept apart from the answer: one that is whole stands, however its connection ends. */
export function watchConnection(alive: () => void) {
  /** The service has said that nothing more comes; some give no other sign of it. */
  let isDone = false
  let failure = ''

  async function* read(body: ReadableStream<Uint8Array>): AsyncGenerator<Uint8Array> {
    try {
      for await (const bytes of body as unknown as AsyncIterable<Uint8Array>) {
        alive()
        isDone ||= Buffer.from(bytes).includes('data: [DONE]')
        yield bytes
      }
      // Some leave out the empty line that ends the last event.
      yield Buffer.from('\n\n')
    } catch (error) {
      failure = connectionReason(error)
    }
  }

  return {
    isDone: () => isDone,
    /** Why it broke; empty when it ended well. */
    failure: () => failure,
    async fetch(...[address, options]: Parameters<typeof fetch>): Promise<Response> {
      // The key is for this address alone.
      const response = await fetch(address, { ...options, redirect: 'error' }).catch(
        (error: unknown) => {
          options?.signal?.throwIfAborted()
          throw unreachable(error)
        },
      )
      if (!response.ok || !response.body) return response
      // Some services refuse with a status that says all is well, and so does any page at a wrong address.
      if (/json|html/.test(response.headers.get('content-type') ?? ''))
        throw new ModelFailure(refusalText(response.status, await response.text()), 'final')
      return new Response(ByteStream.from(read(response.body)) as ReadableStream, response)
    },
  }
}
