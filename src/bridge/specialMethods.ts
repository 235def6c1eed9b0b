import type { SpecialApi } from '../shared/bridgeApi'
import type { BridgePort } from '../shared/bridgePort'

type StoredToken = { token?: string; expire?: number } | null

const INSPIRATION_KEY = 'inspiration_authData'

/** Methods that answer something of their own, or need no answer at all. */
export function specialMethods(port: BridgePort): SpecialApi {
  const stored = (key: string) =>
    port.invoke('auth:get', key).catch(() => null) as Promise<StoredToken>
  /** The store answers false when it could not keep the change. */
  const succeeds = (request: Promise<unknown>) =>
    request.then(
      (kept) => kept !== false,
      () => false,
    )
  const unanswered = (channel: string) => (message: string) =>
    void port.invoke(channel, message).catch(() => {})
  const listener =
    <Payload>(channel: string) =>
    (callback: (payload: Payload) => void) =>
      port.on(channel, (payload: Payload) => callback(payload))

  return {
    getAuthToken: async () => (await stored('qf_authData'))?.token ?? '',
    async getInspirationToken() {
      const { token, expire } = (await stored(INSPIRATION_KEY)) ?? {}
      return token ? { token, expire } : null
    },
    saveInspirationToken: (payload: unknown) =>
      succeeds(port.invoke('auth:set', INSPIRATION_KEY, payload)),
    clearInspirationToken: () => succeeds(port.invoke('auth:remove', INSPIRATION_KEY)),
    getFilePathForFile: (file: File) => port.pathForFile(file),
    writeLog: unanswered('log:write'),
    writeDebugLog: unanswered('log:debug'),
    writeMessageLog: unanswered('log:message'),
    setLocale: (locale: string) => port.send('app:setLocale', locale),
    onSseData: listener('sse:data'),
    onSseEnd: listener('sse:end'),
    onSseError: listener('sse:error'),
    onUpdateDownloadProgress: listener('app:downloadProgress'),
    onSilentDownloadProgress: listener('app:silentDownloadProgress'),
    onDefaultSkillsInstalled: (callback: () => void) =>
      port.on('skill:defaults-installed', () => callback()),
  }
}
