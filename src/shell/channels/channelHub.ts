import type { RequestHandler, ShellRequestEvent } from '../types'
import type { HostMessage, PageMessage } from '../inPage/messages'

/** As the page's error handling knows it from every failed request. */
const failureText = (channel: string, error: unknown) =>
  `Error invoking remote method '${channel}': ${String(error)}`

/** The host's handlers of requests and messages, for all windows. */
export function createChannelHub() {
  const requests = new Map<string, RequestHandler>()
  const messages = new Map<string, RequestHandler>()
  const synchronous = new Map<string, RequestHandler>()

  function sync(event: ShellRequestEvent, channel: string, args: unknown[]): unknown {
    const handler = synchronous.get(channel)
    if (!handler) throw new Error(failureText(channel, `No handler registered for '${channel}'`))
    return handler(event, ...args)
  }

  return {
    channels: {
      handle: (name: string, handler: RequestHandler) => void requests.set(name, handler),
      removeHandler: (name: string) => void requests.delete(name),
      onMessage: (name: string, handler: RequestHandler) => void messages.set(name, handler),
      onSync: (name: string, handler: RequestHandler) => void synchronous.set(name, handler),
    },

    async invoke(
      event: ShellRequestEvent,
      { id, channel, args }: Extract<PageMessage, { kind: 'invoke' }>,
    ): Promise<HostMessage> {
      try {
        const handler = requests.get(channel)
        if (!handler) throw new Error(`No handler registered for '${channel}'`)
        return { kind: 'reply', id, value: await handler(event, ...args) }
      } catch (error) {
        return { kind: 'reply', id, error: failureText(channel, error) }
      }
    },

    message(event: ShellRequestEvent, channel: string, args: unknown[]): void {
      try {
        messages.get(channel)?.(event, ...args)
      } catch (error) {
        // Nobody waits for an answer, so it counts as a failure that nobody caught.
        queueMicrotask(() => {
          throw error
        })
      }
    },

    sync,

    /** For a page that waits: its request as text, and the answer as an HTTP status and text. */
    answerSync(event: ShellRequestEvent, request = '{}'): { status: number; body: string } {
      try {
        const { channel, args } = JSON.parse(request) as { channel: string; args: unknown[] }
        return { status: 200, body: JSON.stringify(sync(event, channel, args)) ?? '' }
      } catch (error) {
        return { status: 500, body: String(error) }
      }
    },
  }
}

export type ChannelHub = ReturnType<typeof createChannelHub>
