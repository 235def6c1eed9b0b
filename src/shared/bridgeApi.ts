import type { DebugFlags } from './debugFlags'
import type { FLAT_METHODS } from './flatMethods'
import type { HostRequest, HostServices } from './hostServices'
import type { HostMessages, PushEventName, PushPayloads } from './push'
import type { DescribedNamespace, ServiceDescriptors } from './serviceDescriptors'

/** One function for each described method; failures keep their name, message and code. */
type GeneratedApi = {
  [N in DescribedNamespace]: Pick<
    HostServices[N],
    ServiceDescriptors[N][number] & keyof HostServices[N]
  >
}

/** Methods that send something else than they are given. */
interface ShapedApi {
  cleanupTaskWorkspace(taskId: string): Promise<unknown>
  pellorySetEnabled(enabled: boolean): ReturnType<HostServices['pellory']['setEnabled']>
}

type FlatApi = {
  [M in Exclude<keyof typeof FLAT_METHODS, keyof ShapedApi>]: HostRequest<
    (typeof FLAT_METHODS)[M][0]
  >
}

/** Answers the function that ends the subscription. */
type Listener<Channel extends keyof HostMessages> = (
  callback: (message: HostMessages[Channel]) => void,
) => () => void

/** Methods that don't simply pass a request on. */
export interface SpecialApi {
  getAuthToken(): Promise<string>
  getInspirationToken(): Promise<{ token: string; expire?: number } | null>
  saveInspirationToken(payload: unknown): Promise<boolean>
  clearInspirationToken(): Promise<boolean>
  getFilePathForFile(file: File): string
  writeLog(message: string): void
  writeDebugLog(message: string): void
  writeMessageLog(message: string): void
  setLocale(locale: string): void
  onSseData: Listener<'sse:data'>
  onSseEnd: Listener<'sse:end'>
  onSseError: Listener<'sse:error'>
  onUpdateDownloadProgress: Listener<'app:downloadProgress'>
  onSilentDownloadProgress: Listener<'app:silentDownloadProgress'>
  onDefaultSkillsInstalled: Listener<'skill:defaults-installed'>
}

export interface PushListener {
  on<E extends PushEventName>(event: E, callback: (payload: PushPayloads[E]) => void): void
  /** The page also listens to a few events that the host never sends. */
  on(event: string, callback: (payload: any) => void): void
  off(event: string, callback: (payload: any) => void): void
}

/** The page's only way to the host, as `window.api` and `window.spindrel`. */
export type BridgeApi = GeneratedApi & FlatApi & ShapedApi & SpecialApi & { events: PushListener }

declare global {
  interface Window {
    api: BridgeApi
    spindrel: BridgeApi
    __crvDebugFlags: Partial<DebugFlags>
  }
}
