import type { SpecialApi } from '../shared/bridgeApi'
import type { BridgePort } from '../shared/bridgePort'
import { SET_LOCALE_CHANNEL } from '../shared/constants'
import type { RequestChannel } from '../shared/hostServices'
import type { HostMessages } from '../shared/push'

type StoredToken = { token?: string; expire?: number } | null

const INSPIRATION_KEY = 'inspiration_authData'

/** Methods that answer something of their own, or need no answer at all. */
export function specialMethods(port: BridgePort): SpecialApi {
  const request = (channel: RequestChannel, ...args: unknown[]) => port.invoke(channel, ...args)
  const stored = (key: string) => request('auth:get', key).catch(() => null) as Promise<StoredToken>
  /** The store answers false when it could not keep the change. */
  const succeeds = (request: Promise<unknown>) =>
    request.then(
      (kept) => kept !== false,
      () => false,
    )
  const unanswered = (channel: RequestChannel) => (message: string) =>
    void request(channel, message).catch(() => {})
  const listener =
    <C extends keyof HostMessages>(channel: C) =>
    (callback: (message: HostMessages[C]) => void) =>
      port.on(channel, (message: HostMessages[C]) => callback(message))

  return {
    getAuthToken: async () => (await stored('qf_authData'))?.token ?? '',
    async getInspirationToken() {
      const { token, expire } = (await stored(INSPIRATION_KEY)) ?? {}
      return token ? { token, expire } : null
    },
    saveInspirationToken: (payload: unknown) =>
      succeeds(request('auth:set', INSPIRATION_KEY, payload)),
    clearInspirationToken: () => succeeds(request('auth:remove', INSPIRATION_KEY)),
    getFilePathForFile: (file: File) => port.pathForFile(file),
    writeLog: unanswered('log:write'),
    writeDebugLog: unanswered('log:debug'),
    writeMessageLog: unanswered('log:message'),
    setLocale: (locale: string) => port.send(SET_LOCALE_CHANNEL, locale),
    onSseData: listener('sse:data'),
    onSseEnd: listener('sse:end'),
    onSseError: listener('sse:error'),
    onUpdateDownloadProgress: listener('app:downloadProgress'),
    onSilentDownloadProgress: listener('app:silentDownloadProgress'),
    onDefaultSkillsInstalled: listener('skill:defaults-installed'),
  }
}
