import type { DebugFlags } from './debugFlags'
import type { HttpRequestParams, HttpResponse } from './http'
import type { PushEventName, PushPayloads } from './push'
import type { BusinessEventPayload, ErrorReportPayload } from './reporting'
import type { DescribedNamespace, ServiceDescriptors } from './serviceDescriptors'
import type { PromptOptions, PromptResult, ContentBlock } from './session'
import type { WindowExpandedState } from './windowState'
import type { FlatMethodName } from './flatMethods'

type Request = (...args: any[]) => Promise<any>

/** One function for each described method; failures keep their name, message and code. */
type GeneratedApi = {
  [N in DescribedNamespace]: Record<ServiceDescriptors[N][number], Request>
}

export interface SandboxApi extends Record<ServiceDescriptors['sandbox'][number], Request> {
  prompt(input: string | ContentBlock[], options?: PromptOptions): Promise<PromptResult>
  reportBusiness(event: BusinessEventPayload): Promise<void>
  reportError(report: ErrorReportPayload): Promise<void>
}

type Unsubscribe = () => void

/** Methods that don't simply pass a request on. */
interface SpecialApi {
  getAuthToken(): Promise<string>
  getInspirationToken(): Promise<{ token: string; expire: number } | null>
  saveInspirationToken(payload: unknown): Promise<boolean>
  clearInspirationToken(): Promise<boolean>
  getFilePathForFile(file: File): string
  writeLog(message: string): void
  writeDebugLog(message: string): void
  writeMessageLog(message: string): void
  setLocale(locale: string): void
  onSseData(callback: (payload: any) => void): Unsubscribe
  onSseEnd(callback: (payload: any) => void): Unsubscribe
  onSseError(callback: (payload: any) => void): Unsubscribe
  onUpdateDownloadProgress(callback: (payload: any) => void): Unsubscribe
  onSilentDownloadProgress(callback: (payload: any) => void): Unsubscribe
  onDefaultSkillsInstalled(callback: () => void): Unsubscribe
}

export interface PushListener {
  on<E extends PushEventName>(event: E, callback: (payload: PushPayloads[E]) => void): void
  /** The page also listens to a few events that the host never sends. */
  on(event: string, callback: (payload: any) => void): void
  off(event: string, callback: (payload: any) => void): void
}

/** The page's only way to the host, as `window.api` and `window.spindrel`. */
export type BridgeApi = Omit<GeneratedApi, 'sandbox'> &
  Omit<Record<FlatMethodName, Request>, 'getWindowState' | 'httpRequest'> &
  SpecialApi & {
    sandbox: SandboxApi
    events: PushListener
    getWindowState(): Promise<WindowExpandedState | null>
    httpRequest(params: HttpRequestParams): Promise<HttpResponse<any>>
  }

declare global {
  interface Window {
    api: BridgeApi
    spindrel: BridgeApi
    __crvDebugFlags: Partial<DebugFlags>
  }
}
