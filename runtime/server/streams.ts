/*
 * Carries many streams over one socket, told apart by the streamId that the client picks. An open
 * frame starts an endpoint and keeps the function that stops it; a cancel frame or the end of the
 * socket calls that function. An endpoint that throws while opening gives an error frame for its
 * stream and leaves the others running.
 */
import type { WebSocket } from 'ws'
import type { ClientFrame, ServerFrame } from '../../src/shared/localRuntime'
import { codeOf, failure } from '../failure'

/** Begins to send a stream's items, and answers how it is stopped. */
export type Endpoint = (args: any, send: (value: unknown) => void) => () => void

/** Any number of streams on one socket. */
export function serveStreams(socket: WebSocket, endpoints: Record<string, Endpoint>): void {
  const stops = new Map<string, () => void>()
  const send = (frame: ServerFrame) => socket.send(JSON.stringify(frame))

  function stop(streamId: string): void {
    // An id that isn't open is passed over, so cancelling twice does no harm.
    stops.get(streamId)?.()
    stops.delete(streamId)
  }

  function open({ streamId, endpoint, payload }: ClientFrame & { type: 'open' }): void {
    // Without this, a reused id would overwrite the old stop function, and the earlier stream
    // could no longer be ended.
    stop(streamId)
    try {
      if (!Object.hasOwn(endpoints, endpoint))
        throw failure('STREAM_UNKNOWN', `no such stream: ${endpoint}`)
      const item = (value: unknown) => send({ type: 'item', streamId, value })
      stops.set(streamId, endpoints[endpoint]!(payload.args, item))
    } catch (error) {
      const { message } = error as Error
      send({ type: 'error', streamId, error: { code: codeOf(error), message } })
    }
  }

  socket.on('message', (data) => {
    const frame = JSON.parse(String(data)) as ClientFrame
    if (frame.type === 'open') open(frame)
    else if (frame.type === 'cancel') stop(frame.streamId)
  })
  socket.on('close', () => [...stops.keys()].forEach(stop))
  // An error event without a listener would be thrown; closing leads to the close handler above.
  socket.on('error', () => socket.close())
}
