import { existsSync, readFileSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import { APP_NAME } from '../../shared/constants'
import { SPLASH_CHANNELS } from '../../shared/splash'
import type { SplashUpdate } from '../../shared/splash'
import { getShell } from '../../shell'
import type { ShellWindow } from '../../shell'
import { handleChecked } from '../services/ipc/registry'
import { hostLog } from '../services/log/hostLog'
import { programFile } from './programFile'

const SPLASH_MIN_DISPLAY_MS = 1_200
const SHOW_DELAY_MS = 50

export function loadLogoDataUrl(): string | undefined {
  for (const name of ['splash-logo.png', 'icon.png'])
    try {
      return `data:image/png;base64,${readFileSync(programFile(name)).toString('base64')}`
    } catch {
      // The next one may be readable.
    }
  return undefined
}

/** The small window that shows progress while the main one waits. */
export function createSplashWindow() {
  let last: SplashUpdate = { phase: 'initializing' }
  let window: ShellWindow | undefined
  let shownAt: number | undefined
  let closing: NodeJS.Timeout | undefined

  function push(): void {
    if (window && !window.isDestroyed()) window.page.send(SPLASH_CHANNELS.update, last)
  }

  function release(): void {
    clearTimeout(closing)
    const { channels } = getShell()
    channels.removeHandler(SPLASH_CHANNELS.lastUpdate)
    channels.removeHandler(SPLASH_CHANNELS.logo)
    const open = window
    window = undefined
    if (open && !open.isDestroyed()) open.close()
  }

  return {
    async show(): Promise<boolean> {
      const page = programFile('splash.html')
      if (!existsSync(page)) {
        hostLog.warn('[Splash] splash 不存在，跳过过渡窗口')
        return false
      }
      const logo = loadLogoDataUrl()
      handleChecked(SPLASH_CHANNELS.lastUpdate, () => last)
      handleChecked(SPLASH_CHANNELS.logo, () => logo ?? null)
      const { screen, windows } = getShell()
      const created = windows.create({
        title: APP_NAME,
        width: 800,
        height: 500,
        resizable: false,
        minimizable: false,
        maximizable: false,
        fullscreenable: false,
        frame: false,
        show: false,
        keepTitle: true,
        backgroundColor: screen.prefersDark() ? '#1e1e1e' : '#ffffff',
        bridge: programFile('splash-bridge.js'),
      })
      window = created
      created.on('closed', () => {
        if (window === created) window = undefined
      })
      try {
        await created.loadFile(page)
      } catch (error) {
        hostLog.warn('[Splash] splash 加载失败，跳过过渡窗口:', error)
        release()
        return false
      }
      await wait(SHOW_DELAY_MS)
      push()
      if (!window || created.isDestroyed()) return false
      created.show()
      shownAt = Date.now()
      hostLog.info(`[Splash] 过渡窗口已显示 (logo=${logo ? 'yes' : 'no'})`)
      return true
    },

    update(next: Partial<SplashUpdate>): void {
      last = { ...last, ...next }
      push()
    },

    /** It stays for a moment, so that it never flashes. */
    close(): void {
      const remaining = shownAt === undefined ? 0 : shownAt + SPLASH_MIN_DISPLAY_MS - Date.now()
      if (!window || window.isDestroyed() || remaining <= 0) release()
      else closing ??= setTimeout(release, remaining)
    },
  }
}

let splash: ReturnType<typeof createSplashWindow> | undefined

export async function showSplashWindow(): Promise<boolean> {
  if (splash) return true
  splash = createSplashWindow()
  return splash.show()
}

export const updateSplashWindow = (update: Partial<SplashUpdate>) => splash?.update(update)

export function closeSplashWindow(): void {
  splash?.close()
  splash = undefined
}
