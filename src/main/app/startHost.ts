import { APP_NAME } from '../../shared/constants'
import { getShell } from '../../shell'
import { getLoggedUserId } from '../services/auth/signedIn'
import { getAppConfig } from '../services/config/appConfig'
import { isDebugMode } from '../services/config/debugMode'
import { getDeviceId } from '../services/config/deviceId'
import { devPageAddress } from '../services/config/devMode'
import { loadMcpConfigs } from '../services/config/mcpServers'
import { hostLog } from '../services/log/hostLog'
import { setUpHostLog } from '../services/log/setUpHostLog'
import { APP_SCHEME } from './appScheme'
import { refuseBadCertificates } from './certificates'
import { reloadOnChange } from './devReload'
import { addToolFolders, cleanEnvironment, readStartupFlags } from './environment'
import { giveUpStart, installFailureHandlers, watchChildProcesses } from './failureHandlers'
import { mainWindowStartup } from './mainWindow'
import { onActivate, onAppReady } from './onReady'
import { applyPagePolicy } from './pagePolicy'
import { programFile } from './programFile'
import { installShutdown } from './shutdown'

const DISABLED_FEATURES = [
  'AutofillServerCommunication',
  'PrivateNetworkAccessSendPreflights',
  'PrivateNetworkAccessRespectPreflightResults',
]

/** Before the sequence: a broken configuration ends the start here, without a lock or a log. */
function loadConfiguration(): void {
  getAppConfig()
  loadMcpConfigs()
  getDeviceId()
  isDebugMode()
}

/** False when another instance runs already; that one comes to the front. */
function takeInstanceLock(): boolean {
  const { app } = getShell()
  if (!app.requestInstanceLock()) return false
  app.on('second-instance', () => {
    mainWindowStartup()
      ?.focusWhenReady()
      .catch((error: unknown) => hostLog.error('[MainWindow] 聚焦失败:', error))
  })
  return true
}

function nameApplication(): void {
  const { app, schemes } = getShell()
  app.setName(APP_NAME)
  if (process.platform === 'darwin') app.setAboutName(APP_NAME)
  schemes.registerPrivileged(['task-file', 'sandbox-file', APP_SCHEME])
}

function setBrowserSwitches(): void {
  const { app } = getShell()
  app.appendSwitch('disable-features', DISABLED_FEATURES.join(','))
  app.appendSwitch('log-level', '1')
  app.appendSwitch('autoplay-policy', 'no-user-gesture-required')
}

/** Runs from beginning to end without waiting for anything; the order matters. The services follow. */
export function startHost(): void {
  loadConfiguration()
  const { isDev, allowDevTools, isHarnessMode } = readStartupFlags()
  cleanEnvironment()
  addToolFolders()
  const { app, isPackaged, paths } = getShell()
  if (!isHarnessMode && !takeInstanceLock()) app.exit(0)
  installFailureHandlers()
  if (isDev && !devPageAddress()) reloadOnChange(programFile('main.js'))
  nameApplication()
  setUpHostLog({
    logDir: paths.logs,
    isDev,
    isDebugMode: isDebugMode(),
    isPackaged,
    owner: () => ({ deviceId: getDeviceId(), userId: getLoggedUserId() }),
  })
  watchChildProcesses()
  setBrowserSwitches()

  app.on('page-created', (page) => applyPagePolicy(page, allowDevTools))
  void app
    .whenReady()
    .then(() => onAppReady({ isDev, allowDevTools }))
    .catch(giveUpStart)
  refuseBadCertificates()
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  app.on('activate', () => onActivate(allowDevTools))
  installShutdown()
}
