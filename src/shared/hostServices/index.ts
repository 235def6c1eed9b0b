import type { WindowExpandedState } from '../windowState'
import type { AuthService } from './account'
import type { ChatCacheService } from './chatCache'
import type { HttpService, SseService, UpdaterService } from './network'
import type { SandboxService } from './sandbox'
import type { ConfigService, CustomModelsService, DevService, HostLocale } from './settings'
import type {
  BrowserService,
  ClipboardService,
  FileService,
  LogService,
  ShellService,
} from './system'

export type * from './account'
export type * from './chatCache'
export type * from './checkpoints'
export type * from './network'
export type * from './oneShot'
export type * from './sandbox'
export type * from './sandboxFiles'
export type * from './sessions'
export type * from './settings'
export type * from './system'

/** What the host offers the page, by namespace; both sides are checked against it. */
export interface HostServices {
  log: LogService
  config: ConfigService
  customModels: CustomModelsService
  dev: DevService
  auth: AuthService
  app: UpdaterService
  shell: ShellService
  browser: BrowserService
  file: FileService
  sse: SseService
  clipboard: ClipboardService
  http: HttpService
  sandbox: SandboxService
  chatCache: ChatCacheService
}

/** Channels that belong to no service. */
export interface DirectRequests {
  'window:getState': () => Promise<WindowExpandedState>
  'diag:chatReplay': (entry: unknown) => Promise<boolean>
  'diag:chatReplayPath': () => Promise<string>
  'app:getLocale': () => Promise<HostLocale>
}

/** Members that nobody has described yet take anything and promise nothing. */
type Undescribed = (...args: unknown[]) => Promise<unknown>

type MemberOf<Service, Name> = Name extends keyof Service ? Service[Name] : Undescribed

/** The function behind a request channel such as "auth:get". */
export type HostRequest<Channel extends string> = Channel extends keyof DirectRequests
  ? DirectRequests[Channel]
  : Channel extends `${infer Namespace extends keyof HostServices}:${infer Name}`
    ? MemberOf<HostServices[Namespace], Name>
    : Undescribed
