import path from 'node:path'
import { APP_NAME } from '../../shared/constants'
import type { HostServices } from '../../shared/hostServices'
import { getShell } from '../../shell'
import { setAuthServiceConfig } from '../services/auth/authConfig'
import { authService } from '../services/auth/authService'
import { getCurrentToken, getCurrentUserRecord } from '../services/auth/signedIn'
import { setSandboxRequestConfig } from '../services/backend/requestClient'
import { chatCacheService } from '../services/chatCache/chatCacheService'
import { clipboardService } from '../services/clipboard/clipboardService'
import { getAppConfig, getAppEnv, getAppVersion } from '../services/config/appConfig'
import { customModelsService } from '../services/config/customModelsService'
import { getDeviceId } from '../services/config/deviceId'
import { expertService } from '../services/experts/expertService'
import { feedbackService } from '../services/feedback/feedbackService'
import { httpService } from '../services/http/httpService'
import type { HostService } from '../services/ipc/registry'
import { setUpLocalTasks } from '../services/localRuntime/localTasks'
import { logService } from '../services/log/logService'
import { setLogArchiveConfig } from '../services/logArchive/config'
import { keysForRuntime } from '../services/models/keyVault'
import { setPelloryServiceConfig } from '../services/pellory/config'
import { pelloryService, restorePelloryOnStartup } from '../services/pellory/pelloryService'
import { promptAttachmentService } from '../services/promptAttachments/promptAttachmentService'
import { skillService } from '../services/skills/skillService'
import { setSseServiceConfig, sseService } from '../services/sse/sseService'
import { setVamboServiceConfig } from '../services/storage/config'
import { courseService } from '../services/storage/courseService'
import { mediaService } from '../services/storage/mediaService'
import { browserService } from '../services/system/browserService'
import { fileService } from '../services/system/fileService'
import { planService } from '../services/tasks/planService'
import { shellService } from '../services/tasks/shellService'
import { taskService } from '../services/tasks/taskService'
import { taskWorkspaceService } from '../services/tasks/workspaces/taskWorkspaceService'
import { setUpdaterServiceConfig } from '../services/updater/config'
import { updaterService } from '../services/updater/updaterService'
import { configService } from './configService'
import { skillMarketHosts } from './deployment'
import { devService, setDevServiceConfig } from './devService'
import { getMainWindow } from './mainWindow'
import { programFile } from './programFile'
import { sandboxService, setSandboxAuthConfig, setSandboxServiceConfig } from './sandboxService'
import { setUpSkills } from './setUpSkills'

async function readEnterpriseId(): Promise<string> {
  const { enterprise_id: id, enterpriseId } = getCurrentUserRecord()
  return String(id ?? enterpriseId ?? '')
}

/** Each service gets its configuration once, before its members become channels. */
export function configureServices(isDev: boolean): void {
  const config = getAppConfig()
  const { apiUrl, kelmUrl, crvDesktopClientId = '', loginSchoolCode = '' } = config
  const { logs: logDir, resources } = getShell().paths
  setDevServiceConfig({ logDir })
  setLogArchiveConfig({
    logDir,
    appName: APP_NAME,
    appVersion: getAppVersion(),
    env: getAppEnv(),
    deviceId: getDeviceId(),
    extraLogDirs: isDev ? [path.join(process.cwd(), 'logs')] : [],
  })
  setAuthServiceConfig({ apiUrl, kelmUrl, crvDesktopClientId, loginSchoolCode })
  setSseServiceConfig({ getMainWindow })
  setUpdaterServiceConfig({ apiUrl, anonymousToken: config.anonymousToken, getMainWindow })
  setPelloryServiceConfig({ pelloryUrl: config.pelloryUrl ?? '', getMainWindow })
  restorePelloryOnStartup()
  setSandboxServiceConfig({ getMainWindow })
  setUpLocalTasks({
    apiUrl,
    pluginFolder: programFile('runtime-plugins'),
    readKeys: keysForRuntime,
  })
  setSandboxAuthConfig({
    getToken: async () => getCurrentToken(),
    getEnterpriseId: readEnterpriseId,
  })
  setUpSkills({
    apiUrl,
    expertsResourcesRoot: path.join(resources, 'experts'),
    getMainWindow,
    marketHosts: skillMarketHosts(),
  })
  setVamboServiceConfig({ apiUrl, storageUrl: config.storageUrl ?? '' })
  setSandboxRequestConfig({ apiUrl, getToken: getCurrentToken })
}

/** Every service that the page knows. */
export const hostServices = (): HostServices & Record<string, HostService> => ({
  log: logService,
  skill: skillService,
  expert: expertService,
  config: configService,
  customModels: customModelsService,
  dev: devService,
  auth: authService,
  app: updaterService,
  shell: shellService,
  browser: browserService,
  file: fileService,
  sse: sseService,
  pellory: pelloryService,
  clipboard: clipboardService,
  'prompt-attachment': promptAttachmentService,
  media: mediaService,
  course: courseService,
  feedback: feedbackService,
  http: httpService,
  sandbox: sandboxService,
  chatCache: chatCacheService,
  task: taskService,
  plan: planService,
  taskWorkspace: taskWorkspaceService,
})
