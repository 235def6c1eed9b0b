import type { Outcome } from './outcome'

/** Content of `config.json`; keys that the program does not know are kept and handed on. */
export interface AppConfig {
  apiUrl: string
  kelmUrl: string
  captchaAppId: string
  prlRedirectHost: string
  env?: string
  version?: string
  crvDesktopClientId?: string
  loginSchoolCode?: string
  /** Of whoever is not signed in, as the gateway expects it. */
  anonymousToken?: string
  /** Mini program that opens the Inspiration Pocket, and the one for test backends. */
  pocketAppId?: string
  pocketTrialAppId?: string
  /** Absent: the captcha stands beside the sign-in gateway. */
  captchaScriptUrl?: string
  /** Object storage; buckets are folders below it. */
  storageUrl?: string
  /** The knowledge base's server, which signs in and answers agents. */
  pelloryUrl?: string
  /** Explains the skill market's command-line tool to agents. */
  skillMarketGuideUrl?: string
  yarrin?: { enabled?: boolean; region?: string; topicId?: string; endpoint?: string }
  [key: string]: unknown
}

export type HostLocale = 'zh-CN' | 'en-US'

export interface McpServerSummary {
  name: string
  type: string
  url: string
  command: string
}

export interface LoadedSkill {
  name: string
  description: string
  source: string
  /** Its folder in the store. */
  dir: string
  path: string
}

export interface ConfigService {
  get: () => Promise<AppConfig>
  getMcpServers: () => Promise<McpServerSummary[]>
  getSkills: () => Promise<LoadedSkill[]>
}

/** The user's own model list, whose records the host does not read. */
export interface CustomModelsService {
  list: () => Promise<Outcome & { models: unknown[] }>
  save: (models: unknown[]) => Promise<Outcome>
}

export interface DeviceInfo {
  deviceId: string
  appVersion: string
  env: string
  platform: string
  arch: string
  shellVersion: string
  logDir: string
}

export interface DevService {
  getDeviceInfo: () => Promise<DeviceInfo>
  getDebugMode: () => Promise<boolean>
  setDebugMode: (enabled: boolean) => Promise<Outcome>
  /** Writes a skill into the store, for trying it out. */
  generateTestSkill: (request: {
    slug: string
    nameCn?: string
    skillMd: string
  }) => Promise<Outcome & { path?: string }>
}
