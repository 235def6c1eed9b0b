import { existsSync } from 'node:fs'
import path from 'node:path'
import { writeWhatIsDue } from '../../files/lateWrites'
import { allowSilentReplies } from '../../shared/silentReplies'
import { getShell } from '../../shell'
import { resumeLogin } from '../services/auth/persistLogin'
import { getCurrentToken, getCurrentUserId } from '../services/auth/signedIn'
import { getCanvasAssetsRoot } from '../services/canvasAssets/canvasAssets'
import { registerCanvasFileIpc } from '../services/canvasAssets/registerCanvasFileIpc'
import { getChatCacheRoot } from '../services/chatCache/cachePaths'
import { resolveChatArtifactPath } from '../services/chatCache/chatArtifactRequest'
import { registerFileSchemes } from '../services/fileSchemes/registerFileSchemes'
import { prepareHome } from './prepareHome'
import { configureOutboundGuard } from '../services/http/outboundGuard'
import { registerDisposers } from '../services/ipc/disposers'
import { registerServices } from '../services/ipc/registry'
import { startMainHeartbeat } from '../services/log/heartbeat'
import { hostLog } from '../services/log/hostLog'
import { disposeSandboxService } from './sandboxService'
import { registerAppProtocol } from './appScheme'
import { registerDirectChannels } from './directChannels'
import { programFile } from './programFile'
import { startReporting } from './reporting'
import { configureServices, hostServices } from './serviceList'

export { prewarmLocalRuntime } from '../services/localRuntime/warmup'

export interface ServiceOptions {
  isDev: boolean
  allowDevTools: boolean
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

/** All that the page asks of the host; the order matters. */
export function startServices({ isDev, allowDevTools }: ServiceOptions): void {
  const { app, isPackaged } = getShell()
  prepareHome()
  registerDirectChannels(allowDevTools)
  const icon = programFile('icon.png')
  if (process.platform === 'darwin' && existsSync(icon)) app.setDockIcon(icon)
  configureOutboundGuard({
    allowPrivateNetwork: !isPackaged || process.env.CORVALE_ALLOW_PRIVATE_NETWORK === '1',
  })
  configureServices(isDev)
  registerDisposers(disposeSandboxService)
  registerServices(hostServices())
  openCanvasAssets()
  registerFileSchemes()
  serveAppScheme()
  startReporting()
  registerDisposers(writeWhatIsDue)
  startMainHeartbeat()
  allowSilentReplies()
  void resumeLogin()
}
