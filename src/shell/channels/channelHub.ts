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

    message: (event: ShellRequestEvent, channel: string, args: unknown[]) =>
      void messages.get(channel)?.(event, ...args),

    sync(event: ShellRequestEvent, channel: string, args: unknown[]): unknown {
      const handler = synchronous.get(channel)
      if (!handler) throw new Error(failureText(channel, `No handler registered for '${channel}'`))
      return handler(event, ...args)
    },
  }
}

export type ChannelHub = ReturnType<typeof createChannelHub>
