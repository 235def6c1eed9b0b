import { once } from 'node:events'
import { WebSocket } from 'ws'
import type { RawData } from 'ws'
import type { ClientFrame, ServerFrame } from '../../../../shared/localRuntime'
import type { ZuvAddress } from './callZuvRpc'

const RECONNECT_DELAY_MS = 1_000
const MAX_MESSAGE_BYTES = 64 * 1024 * 1024

interface StreamHandler {
  onFrame(value: unknown): void
  onError(error: Extract<ServerFrame, { type: 'error' }>['error']): void
}

interface Stream {
  endpoint: string
  args: object
  handler: StreamHandler
}

interface MuxOptions extends ZuvAddress {
  onReconnectError?: (error: Error) => void
}

/** Any number of streams on one socket, which comes back by itself with all of them. */
export function createZuvMux({ origin, cookie, onReconnectError }: MuxOptions) {
  const streams = new Map<string, Stream>()
  let socket: WebSocket | undefined
  let retry: NodeJS.Timeout | undefined
  let isClosed = false

  const isOpen = () => socket?.readyState === WebSocket.OPEN
  const send = (frame: ClientFrame) => isOpen() && socket!.send(JSON.stringify(frame))
  const sendOpen = (streamId: string, { endpoint, args }: Stream) =>
    send({ type: 'open', streamId, endpoint, payload: { args } })

  function receive(data: RawData): void {
    try {
      const frame = JSON.parse(String(data)) as ServerFrame
      const handler = streams.get(frame.streamId)?.handler
      if (frame.type === 'item') handler?.onFrame(frame.value)
      else if (frame.type === 'error') handler?.onError(frame.error)
    } catch {
      // What one reader can't take must not end the socket of all.
    }
  }

  function open(): WebSocket {
    const opened = new WebSocket(`${origin.replace(/^http/, 'ws')}/api/remote.mux`, {
      headers: { cookie, origin },
      maxPayload: MAX_MESSAGE_BYTES,
    })
    socket = opened
    opened.on('open', () => streams.forEach((stream, streamId) => sendOpen(streamId, stream)))
    opened.on('message', receive)
    opened.on('error', (error) => !isClosed && onReconnectError?.(error))
    opened.on('close', () => {
      if (!isClosed) retry = setTimeout(open, RECONNECT_DELAY_MS)
    })
    return opened
  }

  return {
    isOpen,
    connect: async () => void (await once(open(), 'open')),

    /** Replaces a stream of the same id. Without a socket it waits for the next one. */
    openStream(streamId: string, endpoint: string, args: object, handler: StreamHandler): void {
      const stream = { endpoint, args, handler }
      streams.set(streamId, stream)
      sendOpen(streamId, stream)
    },

    closeStream(streamId: string): void {
      if (streams.delete(streamId)) send({ type: 'cancel', streamId })
    },

    close(): void {
      isClosed = true
      clearTimeout(retry)
      streams.clear()
      socket?.close()
    },
  }
}
