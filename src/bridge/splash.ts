import type { BridgePort } from '../shared/bridgePort'
import { SPLASH_CHANNELS } from '../shared/splash'
import type { SplashApi, SplashUpdate } from '../shared/splash'

export function installBridge(port: BridgePort): void {
  const handlers: Array<(update: SplashUpdate) => void> = []
  port.on(SPLASH_CHANNELS.update, (update: SplashUpdate) => {
    for (const handler of handlers)
      try {
        handler(update)
      } catch {
        // The others still hear of it.
      }
  })
  const orNull = (channel: string) => port.invoke(channel).catch(() => null)
  const api: SplashApi = {
    onUpdate(handler) {
      handlers.push(handler)
      return () => void handlers.splice(handlers.indexOf(handler), 1)
    },
    getLastUpdate: () => orNull(SPLASH_CHANNELS.lastUpdate) as Promise<SplashUpdate | null>,
    getLogoDataUrl: () => orNull(SPLASH_CHANNELS.logo) as Promise<string | null>,
  }
  port.expose('splashAPI', api)
}
