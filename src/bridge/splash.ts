import type { BridgePort } from '../shared/bridgePort'
import { SPLASH_CHANNELS } from '../shared/splash'
import type { SplashApi, SplashUpdate } from '../shared/splash'

export function installBridge(port: BridgePort): void {
  let handlers: Array<{ handle(update: SplashUpdate): void }> = []
  port.on(SPLASH_CHANNELS.update, (update: SplashUpdate) => {
    for (const { handle } of handlers)
      try {
        handle(update)
      } catch {
        // The others still hear of it.
      }
  })
  const orNull = (channel: string) => port.invoke(channel).catch(() => null)
  const api: SplashApi = {
    onUpdate(handle) {
      const subscription = { handle }
      handlers = [...handlers, subscription]
      return () => void (handlers = handlers.filter((one) => one !== subscription))
    },
    getLastUpdate: () => orNull(SPLASH_CHANNELS.lastUpdate) as Promise<SplashUpdate | null>,
    getLogoDataUrl: () => orNull(SPLASH_CHANNELS.logo) as Promise<string | null>,
  }
  port.expose('splashAPI', api)
}
