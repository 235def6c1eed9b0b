import { getShell } from '../../shell'
import { devPageAddress } from '../services/config/devMode'
import { hostLog } from '../services/log/hostLog'
import type { WarmupStatus } from '../services/localRuntime/warmup'
import { captchaOrigins, storageOrigins } from './deployment'
import { installHeaderRules } from './headerRules'
import { createWindow, getMainWindow } from './mainWindow'
import { showSplashWindow, updateSplashWindow } from './splashWindow'
import type { ServiceOptions } from './startServices'

const WARMUP_FAILED = '运行环境启动失败，正在进入主界面…'

/** What the main window waits for; nothing before the shell is ready. */
let startup: { servicesReady: Promise<unknown>; runtimeReady: Promise<void> } | undefined

function showWarmup({ phase, hint, percent }: WarmupStatus): void {
  if (phase === 'preparing') updateSplashWindow({ phase: 'initializing', caption: hint, percent })
  if (phase === 'ready')
    updateSplashWindow({ phase, caption: '准备完成，正在进入主界面…', percent: 100 })
  if (phase === 'failed') updateSplashWindow({ phase, caption: hint || WARMUP_FAILED })
}

/** Never rejects, so that the main window's gate always sees it settle. */
async function warmUp(prewarm: (onStatus: typeof showWarmup) => Promise<void>): Promise<void> {
  updateSplashWindow({ phase: 'initializing' })
  try {
    await prewarm(showWarmup)
  } catch (error) {
    hostLog.error('[ZUV] 启动预热失败（不阻断应用）:', error)
    updateSplashWindow({ phase: 'failed', caption: (error as Error).message || WARMUP_FAILED })
  }
}

function allowSites(): void {
  const { schemes } = getShell()
  installHeaderRules(() => getMainWindow()?.page)
  schemes.allowScripts(captchaOrigins())
  schemes.allowImages(storageOrigins())
  if (devPageAddress()) schemes.takePagesFrom(new URL(devPageAddress()).origin)
}

/** The browser starts with the first window, and takes longer for it than the services to be read. */
export async function onAppReady(options: ServiceOptions): Promise<void> {
  const { allowDevTools } = options
  allowSites()
  const splashShown = showSplashWindow().catch(() => false)
  let goOn = () => {}
  const servicesReady = new Promise<void>((resolve) => (goOn = resolve)).then(async () => {
    const services = await import('./startServices')
    services.startServices(options)
    return services
  })
  const runtimeReady = servicesReady.then(async ({ prewarmLocalRuntime }) => {
    await splashShown
    await warmUp(prewarmLocalRuntime)
  })
  startup = { servicesReady, runtimeReady }
  createWindow({ ...startup, allowDevTools })
  goOn()
  await runtimeReady
}

/** macOS: the program was called to the front while it has no window. */
export function onActivate(allowDevTools: boolean): void {
  if (startup && getShell().windows.all().length === 0) createWindow({ ...startup, allowDevTools })
}
