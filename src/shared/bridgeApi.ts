import type { DebugFlags } from './debugFlags'
import type { FLAT_METHODS } from './flatMethods'
import type { HostRequest } from './hostServices'
import type { PushEventName, PushPayloads } from './push'
import type { DescribedNamespace, ServiceDescriptors } from './serviceDescriptors'
import type { DownloadProgress } from './update'

/** One function for each described method; failures keep their name, message and code. */
type GeneratedApi = {
  [N in DescribedNamespace]: {
    [M in ServiceDescriptors[N][number]]: HostRequest<`${N}:${M}`>
  }
}

/** Methods that send something else than they are given. */
interface ShapedApi {
  cleanupTaskWorkspace(taskId: string): Promise<unknown>
  pellorySetEnabled(enabled: boolean): Promise<unknown>
}

type FlatApi = {
  [M in Exclude<keyof typeof FLAT_METHODS, keyof ShapedApi>]: HostRequest<
    (typeof FLAT_METHODS)[M][0]
  >
}

type Unsubscribe = () => void
type Listener<Payload> = (callback: (payload: Payload) => void) => Unsubscribe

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
  onSseData: Listener<{ requestId: string; data: string }>
  onSseEnd: Listener<{ requestId: string }>
  onSseError: Listener<{ requestId: string; error: string }>
  onUpdateDownloadProgress: Listener<DownloadProgress>
  onSilentDownloadProgress: Listener<DownloadProgress>
  onDefaultSkillsInstalled(callback: () => void): Unsubscribe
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
