export const SPLASH_CHANNELS = {
  update: 'splash:update',
  lastUpdate: 'splash:getLastUpdate',
  logo: 'splash:getLogo',
} as const

/** Progress of the start; a field that an update does not carry keeps its value. */
export interface SplashUpdate {
  phase: 'initializing' | 'ready' | 'failed'
  caption?: string
  /** Absent: the bar moves without an end. */
  percent?: number
  title?: string
  subtitle?: string
}

export interface SplashApi {
  onUpdate(handler: (update: SplashUpdate) => void): () => void
  getLastUpdate(): Promise<SplashUpdate | null>
  getLogoDataUrl(): Promise<string | null>
}
