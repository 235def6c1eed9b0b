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
/** A page that shows nothing for so long won't any more. */
const PAINT_PATIENCE_MS = 5_000

function loadLogoDataUrl(): string | undefined {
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
  let isShown = false
  let paintedAt: number | undefined
  let isClosing = false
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

  /** It stays for a moment from when the user sees it, so that it never flashes. */
  function closeInTime(): void {
    clearTimeout(closing)
    const remaining =
      paintedAt === undefined
        ? PAINT_PATIENCE_MS
        : paintedAt + SPLASH_MIN_DISPLAY_MS - performance.now()
    if (remaining > 0) closing = setTimeout(release, remaining)
    else release()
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
      created.on('painted', () => {
        paintedAt ??= performance.now()
        if (isClosing) closeInTime()
      })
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
      isShown = true
      hostLog.info(`[Splash] 过渡窗口已显示 (logo=${logo ? 'yes' : 'no'})`)
      return true
    },

    update(next: Partial<SplashUpdate>): void {
      last = { ...last, ...next }
      push()
    },

    close(): void {
      isClosing = true
      if (isShown && window && !window.isDestroyed()) closeInTime()
      else release()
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
