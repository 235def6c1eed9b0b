/*
 * Connects the local runtime with the rest of the main process. `setUpLocalTasks` stores the
 * configuration and registers callbacks for the session service; the first one that needs live
 * tasks has `getLocalDeps` build the shared dependencies, which receive `createRuntime` as a
 * function. Questions about stored sessions are answered from disk without building them. Two
 * module variables hold state: the dependencies until `dispose`, and the availability until it is
 * forgotten.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { DEFAULT_ZUV_PERMISSION_MODE } from '../../../shared/localRuntime'
import { messageOf } from '../../../shared/messageOf'
import { getShell } from '../../../shell'
import { getCurrentToken } from '../auth/signedIn'
import { getCanvasAssetsRoot } from '../canvasAssets/canvasAssets'
import { hostLog } from '../log/hostLog'
import { saveChatSessionCoord } from '../sandbox/coords/coordStore'
import { setLocalSessions } from '../sandbox/coords/localSessions'
import { forwardWarning } from '../sandbox/notifications'
import { LOCAL_SANDBOX_ID } from '../sandbox/orchestrator/sessionIo'
import { resolveSessionWorkspace } from '../tasks/sessionWorkspace'
import { prepareSessionWorkspace } from '../tasks/workspaces/skillLinks'
import { applyLocalRuntimeConfig, localRuntimeConfig } from './config'
import type { LocalRuntimeConfig } from './config'
import { debugLog } from './debugLog'
import { assertPinnedZuvVersion } from './home/pinnedVersion'
import { projectionCacheDir, resolveZuvPaths } from './home/zuvPaths'
import { createZuvRuntimeInstance } from './instance/zuvRuntimeInstance'
import type { ZuvRuntimeHooks } from './instance/zuvRuntimeInstance'
import { buildLocalDeps } from './local/localDeps'
import type { LocalDeps } from './local/localDeps'
import { hasLocalSession, isLocalSessionBlank } from './local/storedSessions'

let deps: LocalDeps | undefined
let isAvailable: boolean | undefined

/** Whether this machine has the runtime that belongs to this program. */
export function isLocalRuntimeAvailable(): boolean {
  // `undefined` means not yet checked. A negative answer is kept like a positive one, so the
  // warning is logged once and a runtime installed later is noticed only after
  // `forgetAvailability`.
  if (isAvailable === undefined)
    try {
      isAvailable = Boolean(assertPinnedZuvVersion(resolveZuvPaths().root))
    } catch (error) {
      const reason = messageOf(error)
      hostLog.warn('[sandboxService] 本地运行时不可用，local 任务将回退云端：', reason)
      isAvailable = false
    }
  return isAvailable
}

export const forgetAvailability = () => void (isAvailable = undefined)

/** A plug-in that isn't there leaves the runtime as it comes. */
function pluginAddress(name: string): string | undefined {
  const file = path.join(localRuntimeConfig().pluginFolder, name)
  return existsSync(file) ? pathToFileURL(file).href : undefined
}

function createRuntime(hooks: ZuvRuntimeHooks) {
  // Looked up anew for each runtime. Without the plug-in's file its snapshot callback is left out
  // as well.
  const credentialPlugin = pluginAddress('credentials.js')
  const webSearchPlugin = pluginAddress('webSearch.js')
  const { apiUrl, readKeys } = localRuntimeConfig()
  const runtime = createZuvRuntimeInstance({
    paths: resolveZuvPaths(),
    legacyHome: path.join(getShell().paths.userData, 'zuv-home'),
    permissionMode: DEFAULT_ZUV_PERMISSION_MODE,
    credentialPlugin,
    webSearchPlugin,
    ...(credentialPlugin && { credentialSnapshot: () => readKeys(handOverKeys) }),
    ...(webSearchPlugin && {
      // The token is read at each call, so a new sign-in counts at once, whereas `apiUrl` stays as
      // it was when the runtime was created.
      searchConfigSnapshot: async () => ({ apiUrl, token: getCurrentToken() }),
    }),
    hooks,
    onLog: (line) => debugLog(`[zuv-trace] ${line}`),
    onStderr: (summary) => debugLog(`[zuv-stderr] ${summary}`),
  })
  // Needs `runtime`, so it can only be defined after it; the snapshot callback above must not be
  // called before this line has run. A failed handover is dropped silently.
  const handOverKeys = () => void runtime.syncCustomCredentials().catch(() => {})
  return runtime
}

const resolveCwd = (sessionKey: string) =>
  prepareSessionWorkspace(resolveSessionWorkspace(getShell().paths.userData, sessionKey))

/**
 * Keys such as `canvas-7` and `canvas-007` are not stored, but `canvas-0` is, as the pattern asks
 * for a number above zero.
 */
async function persistSessionId(sessionKey: string, sessionId: string): Promise<void> {
  // A canvas is found again by its workspace.
  if (/^canvas-0*[1-9]\d*$/.test(sessionKey)) return
  const coord = { session_id: sessionId, sandbox_id: LOCAL_SANDBOX_ID }
  saveChatSessionCoord(sessionKey, coord, 'local')
}

/** Everything that is done with tasks on this machine, made with the first of them. */
export function getLocalDeps(): LocalDeps {
  deps ??= buildLocalDeps({
    createRuntime,
    sessionsDir: resolveZuvPaths().sessionsDir,
    canvasAssetsRoot: getCanvasAssetsRoot(),
    resolveCwd,
    persistSessionId,
    warn: forwardWarning,
  })
  return deps
}

/** Lets the session service find tasks on this machine. */
export function setUpLocalTasks(config: LocalRuntimeConfig): void {
  // Comes first because creating a runtime reads this configuration, and the callbacks registered
  // next can lead there.
  applyLocalRuntimeConfig(config)
  setLocalSessions({
    taskType: 'local',
    isAvailable: isLocalRuntimeAvailable,
    // The paths are resolved at each call, not once at registration.
    hasSession: (sessionId) => hasLocalSession(resolveZuvPaths().sessionsDir, sessionId),
    isBlank: (sessionId) =>
      isLocalSessionBlank(projectionCacheDir(resolveZuvPaths().home), sessionId),
    findSession: (sessionKey) => getLocalDeps().findSession(sessionKey),
    clientFor: (sessionKey) => getLocalDeps().clientFor(sessionKey),
    async dispose() {
      // Detached before the wait, so a call that arrives during disposal builds new dependencies
      // instead of getting those being closed. If none were built, nothing happens.
      const last = deps
      deps = undefined
      await last?.dispose()
    },
  })
}
