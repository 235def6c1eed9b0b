import type { WindowExpandedState } from '../windowState'
import type { AuthService } from './account'
import type { ChatCacheService } from './chatCache'
import type { ExpertService, LocalSandboxService } from './experts'
import type { ModelServices } from './modelServices'
import type { HttpService, SseService, UpdaterService } from './network'
import type { PelloryService } from './pellory'
import type { SandboxService } from './sandbox'
import type { ConfigService, CustomModelsService, DevService, HostLocale } from './settings'
import type { SkillService } from './skills'
import type {
  BrowserService,
  ClipboardService,
  FileService,
  LogService,
  ShellService,
} from './system'
import type { PlanService, TaskService, TaskWorkspaceService } from './tasks'
import type {
  CourseService,
  FeedbackService,
  MediaService,
  PromptAttachmentService,
} from './uploads'

export type * from './account'
export type * from './chatCache'
export type * from './checkpoints'
export type * from './experts'
export type * from './modelServices'
export type * from './network'
export type * from './oneShot'
export type * from './outcome'
export type * from './pellory'
export type * from './sandbox'
export type * from './sandboxFiles'
export type * from './sessions'
export type * from './settings'
export type * from './skills'
export type * from './system'
export type * from './tasks'
export type * from './uploads'

/** What the host offers the page, by namespace; each member is the channel `namespace:member`. */
export interface HostServices {
  log: LogService
  skill: SkillService
  config: ConfigService
  customModels: CustomModelsService
  dev: DevService
  task: TaskService
  plan: PlanService
  auth: AuthService
  expert: ExpertService
  app: UpdaterService
  shell: ShellService
  browser: BrowserService
  file: FileService
  sse: SseService
  pellory: PelloryService
  clipboard: ClipboardService
  'prompt-attachment': PromptAttachmentService
  media: MediaService
  course: CourseService
  feedback: FeedbackService
  http: HttpService
  sandbox: SandboxService & ModelServices & LocalSandboxService
  taskWorkspace: TaskWorkspaceService
  chatCache: ChatCacheService
}

/** Channels that belong to no service. */
export interface DirectRequests {
  'window:getState': () => Promise<WindowExpandedState>
  'diag:chatReplay': (entry: unknown) => Promise<boolean>
  'diag:chatReplayPath': () => Promise<string>
  'app:getLocale': () => Promise<HostLocale>
  'app:openLogsFolder': () => Promise<unknown>
}

type ServiceRequests = {
  [N in keyof HostServices]: {
    [M in keyof HostServices[N] & string as `${N}:${M}`]: HostServices[N][M]
  }
}[keyof HostServices]

type Union<T> = T extends T ? keyof T : never

/** Every request that the page can send, such as "auth:get". */
export type RequestChannel = keyof DirectRequests | Union<ServiceRequests>

/** The function behind a request channel. */
export type HostRequest<Channel extends RequestChannel> = Channel extends keyof DirectRequests
  ? DirectRequests[Channel]
  : Extract<ServiceRequests, Record<Channel, unknown>>[Channel]
