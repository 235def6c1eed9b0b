import { existsSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { APP_NAME } from '../../shared/constants'
import type { WindowExpandedState } from '../../shared/windowState'
import { getShell } from '../../shell'
import type { ShellWindow } from '../../shell'
import { devPageAddress } from '../services/config/devMode'
import { getMainLocale } from '../services/config/hostLocale'
import { tMain } from '../services/config/hostTexts'
import { sendPushEvent } from '../services/ipc/push'
import { hostLog } from '../services/log/hostLog'
import { buildAppMenu } from './appMenu'
import { decideAttachView, openInSystemBrowser } from './pagePolicy'
import { watchPage } from './pageWatch'
import { PROGRAM_FOLDER, programFile } from './programFile'
import { closeSplashWindow } from './splashWindow'
import { createWindowStartupGate } from './windowGate'
import type { WindowStartupGate } from './windowGate'
import {
  bringIntoView,
  calcDefaultWindowSize,
  loadWindowState,
  persistWindowState,
} from './windowState'

/** The page's own background, so that nothing white shows while it loads. */
const WINDOW_BG_COLOR = '#F8FAFC'
const UNPACKAGED_RUNTIME_WAIT_MS = 10_000

let mainWindow: ShellWindow | undefined
let startupGate: WindowStartupGate | undefined

/** Asked anew each time: the window may come later, or be another one. */
export const getMainWindow = () => mainWindow

export const mainWindowStartup = () => startupGate

const live = () => (mainWindow && !mainWindow.isDestroyed() ? mainWindow : undefined)

export const windowExpandedState = (): WindowExpandedState => ({
  isMaximized: live()?.isMaximized() ?? false,
  isFullScreen: live()?.isFullScreen() ?? false,
})

const broadcastWindowState = () => sendPushEvent(mainWindow, 'window:state', windowExpandedState())

function findPageEntry(): string {
  const { app } = getShell().paths
  const candidates = [
    path.join(PROGRAM_FOLDER, 'renderer/index.html'),
    path.join(PROGRAM_FOLDER, '../out/renderer/index.html'),
    path.join(app, 'out/renderer/index.html'),
    path.join(app, 'src/renderer/index.html'),
  ]
  const found = candidates.find((candidate) => existsSync(candidate))
  if (!found) throw new Error(`[MainWindow] 找不到 renderer 入口文件: ${candidates.join(', ')}`)
  return found
}

/** The main window stays on the page application; a web link that leads away opens outside. */
function staysInApplication(url: string, entry: string, devAddress: string): boolean {
  if (devAddress) return URL.canParse(url) && new URL(url).origin === new URL(devAddress).origin
  return url.split(/[?#]/)[0] === pathToFileURL(entry).href
}

function loadPage(window: ShellWindow, gate: WindowStartupGate): void {
  const devAddress = devPageAddress()
  const entry = devAddress ? '' : findPageEntry()
  window.page.onNavigate((url) => {
    if (staysInApplication(url, entry, devAddress)) return true
    hostLog.warn('[MainWindow] 拒绝离开应用页面:', url)
    if (/^https?:/.test(url)) openInSystemBrowser(url)
    return false
  })
  const loading = devAddress ? window.loadUrl(devAddress) : window.loadFile(entry)
  loading.catch((error: Error) => {
    hostLog.error('[MainWindow] renderer 加载失败:', error.message)
    gate.markRendererReady()
  })
}

function openWindow(): { window: ShellWindow; isMaximized: boolean } {
  const saved = loadWindowState()
  const { width, height } = saved ?? calcDefaultWindowSize()
  const icon = programFile('icon.png')
  const window = getShell().windows.create({
    title: APP_NAME,
    width,
    height,
    ...(saved?.x !== undefined && { x: saved.x, y: saved.y }),
    minWidth: 1100,
    minHeight: 700,
    show: false,
    titleBar: 'hiddenInset',
    windowControls: { x: 13, y: 12 },
    backgroundColor: WINDOW_BG_COLOR,
    ...(existsSync(icon) && { icon }),
    bridge: programFile('bridge.js'),
    embeddedViews: true,
    drawingRefusal: () => tMain(getMainLocale(), 'drawing.tooComplex'),
  })
  window.setBackgroundColor(WINDOW_BG_COLOR)
  return { window, isMaximized: saved?.isMaximized ?? false }
}

export function createWindow(options: {
  servicesReady: Promise<unknown>
  runtimeReady: Promise<unknown>
  allowDevTools: boolean
}): void {
  if (live()) return
  const { window, isMaximized } = openWindow()
  mainWindow = window
  const gate = createWindowStartupGate({
    window,
    servicesReady: options.servicesReady,
    runtimeReady: options.runtimeReady,
    isMaximized,
    ...(!getShell().isPackaged && { runtimeReadyTimeoutMs: UNPACKAGED_RUNTIME_WAIT_MS }),
  })
  startupGate = gate
  window.on('ready-to-show', gate.markRendererReady)
  window.on('closed', gate.markRendererReady)
  gate.ready
    .catch((error: unknown) => hostLog.error('[MainWindow] 显示失败:', error))
    .finally(closeSplashWindow)

  watchPage(window.page)
  window.page.onAttachView(decideAttachView)
  persistWindowState(window)
  getShell().screen.onChanged(() => bringIntoView(window))
  for (const event of ['maximize', 'unmaximize', 'enter-full-screen', 'leave-full-screen'] as const)
    window.on(event, broadcastWindowState)
  loadPage(window, gate)
  if (process.env.QF_DEVTOOLS === '1') window.page.openDevTools()
  buildAppMenu(getMainLocale(), options.allowDevTools)
}
