import path from 'node:path'
import { getShell } from '../../shell'
import { getCanvasAssetsRoot } from '../services/canvasAssets/canvasAssets'
import { registerCanvasFileIpc } from '../services/canvasAssets/registerCanvasFileIpc'
import { getChatCacheRoot } from '../services/chatCache/cachePaths'
import { resolveChatArtifactPath } from '../services/chatCache/chatArtifactRequest'
import { devPageAddress } from '../services/config/devMode'
import { allowSilentReplies } from '../../shared/silentReplies'
import { startMainHeartbeat } from '../services/log/heartbeat'
import { hostLog } from '../services/log/hostLog'
import { resumeLogin } from '../services/auth/persistLogin'
import { getCurrentToken, getCurrentUserId } from '../services/auth/signedIn'
import { registerFileSchemes } from '../services/fileSchemes/registerFileSchemes'
import type { WarmupStatus } from '../services/localRuntime/warmup'
import { sandboxService } from '../services/sandbox/sandboxService'
import { registerAppProtocol } from './appScheme'
import { installHeaderRules } from './headerRules'
import { captchaOrigins, storageOrigins } from './deployment'
import { createWindow, getMainWindow } from './mainWindow'
import { showSplashWindow, updateSplashWindow } from './splashWindow'

const WARMUP_FAILED = '运行环境启动失败，正在进入主界面…'

let runtimeStartup: Promise<void> = Promise.resolve()
let isInitialized = false

function showWarmup({ phase, hint, percent }: WarmupStatus): void {
  if (phase === 'preparing') updateSplashWindow({ phase: 'initializing', caption: hint, percent })
  if (phase === 'ready')
    updateSplashWindow({ phase, caption: '准备完成，正在进入主界面…', percent: 100 })
  if (phase === 'failed') updateSplashWindow({ phase, caption: hint || WARMUP_FAILED })
}

/** Never rejects, so that the main window's gate always sees it settle. */
async function showSplashAndWarmUp(): Promise<void> {
  await showSplashWindow().catch(() => false)
  updateSplashWindow({ phase: 'initializing' })
  try {
    await sandboxService.prewarmLocalRuntime(showWarmup)
  } catch (error) {
    hostLog.error('[ZUV] 启动预热失败（不阻断应用）:', error)
    updateSplashWindow({ phase: 'failed', caption: (error as Error).message || WARMUP_FAILED })
  }
}

/** A signed-out user has no cached files, whatever the store still knows of an earlier one. */
const signedInUserId = () => (getCurrentToken() ? getCurrentUserId() : '')

function openCanvasAssets(): void {
  try {
    registerCanvasFileIpc()
    hostLog.info('[Canvas] canvas:file IPC 已注册')
  } catch (error) {
    hostLog.error('[Canvas] canvas:file IPC 注册失败:', (error as Error).message)
  }
}

function serveAppScheme(): void {
  const { paths } = getShell()
  const assetsRoot = getCanvasAssetsRoot()
  const expertsRoot = path.join(paths.resources, 'experts')
  const pdfjsRoot = path.join(paths.resources, 'pdfjs')
  try {
    registerAppProtocol(
      { 'canvas-asset': assetsRoot, experts: expertsRoot, pdfjs: pdfjsRoot },
      (request) => resolveChatArtifactPath(request, getChatCacheRoot(), signedInUserId()),
    )
    const roots = `assetsRoot=${assetsRoot} expertsRoot=${expertsRoot} pdfjsRoot=${pdfjsRoot}`
    hostLog.info(`[Canvas] app:// 协议已注册，${roots}`)
  } catch (error) {
    hostLog.error('[Canvas] app:// 协议注册失败:', (error as Error).message)
  }
}

export function onAppReady(allowDevTools: boolean): void {
  runtimeStartup = showSplashAndWarmUp()
  installHeaderRules(() => getMainWindow()?.page)
  const { schemes } = getShell()
  schemes.allowScripts(captchaOrigins())
  schemes.allowImages(storageOrigins())
  if (devPageAddress()) getShell().schemes.takePagesFrom(new URL(devPageAddress()).origin)
  openCanvasAssets()
  registerFileSchemes()
  serveAppScheme()
  isInitialized = true
  createWindow({ runtimeReady: runtimeStartup, allowDevTools })
  // While the browser starts.
  setImmediate(allowSilentReplies)
  startMainHeartbeat()
  void resumeLogin()
}

/** macOS: the program was called to the front while it has no window. */
export function onActivate(allowDevTools: boolean): void {
  if (isInitialized && getShell().windows.all().length === 0)
    createWindow({ runtimeReady: runtimeStartup, allowDevTools })
}
