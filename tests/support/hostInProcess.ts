/*
 * Wires the page's bridge straight to the registered host services inside the test process. Calls
 * go through the fake shell's invoke and pushes through the window's replaced send; both pass
 * asData, so the two sides share no objects, and both wait a turn of the event loop. The shell is
 * installed before the services are configured and registered, and the bridge comes last. Since it
 * registers an afterAll hook, it has to be called while a test file is being set up.
 */
import { mkdirSync, symlinkSync } from 'node:fs'
import path from 'node:path'
import { afterAll } from 'vitest'
import type { Workplace } from '../../services/testing/workplace'
import { installBridge } from '../../src/bridge/main'
import {
  disposeSandboxService,
  sandboxService,
  setSandboxAuthConfig,
  setSandboxServiceConfig,
} from '../../src/main/app/sandboxService'
import { authService } from '../../src/main/services/auth/authService'
import { setAuthEntry } from '../../src/main/services/auth/authStore'
import { setSandboxRequestConfig } from '../../src/main/services/backend/requestClient'
import { chatCacheService } from '../../src/main/services/chatCache/chatCacheService'
import { markAuthExpired } from '../../src/main/services/http/authExpired'
import { registerServices } from '../../src/main/services/ipc/registry'
import { setUpLocalTasks } from '../../src/main/services/localRuntime/localTasks'
import { keysForRuntime } from '../../src/main/services/models/keyVault'
import { installShell } from '../../src/shell'
import { createFakeShell } from '../../src/shell/fake'

/** Only data passes between host and page. */
const asData = (value: unknown): unknown =>
  value === undefined ? undefined : JSON.parse(JSON.stringify(value))

/** Pushes and replies reach the page in the order in which the host sent them. */
const onItsWay = () => new Promise((resolve) => setImmediate(resolve))

/** Gives the page its API over the real host services, without a window in between. */
export async function startHostInProcess(workplace: Workplace, { hasRuntime = false } = {}) {
  const { shell, invoke } = createFakeShell()
  const listeners = new Map<string, Array<(...args: unknown[]) => void>>()
  const window = shell.windows.create({ title: '', width: 1, height: 1 })
  // Listeners are looked up on delivery, so one added just after the push still hears it, and each
  // gets its own copy of the arguments.
  const send = (channel: string, ...args: unknown[]) =>
    void onItsWay().then(() =>
      listeners.get(channel)?.forEach((listen) => listen(...args.map(asData))),
    )
  const shownWindow = { ...window, page: { ...window.page, send } }

  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  const token = await workplace.signIn()
  // The sandbox configuration gets this one workplace token, whichever user signInAs names.
  const getToken = async () => token
  setSandboxServiceConfig({ getMainWindow: () => shownWindow })
  setSandboxAuthConfig({ getToken, getEnterpriseId: async () => '' })
  setSandboxRequestConfig({ apiUrl: `${workplace.origin()}/zobrin`, getToken })
  if (hasRuntime) {
    mkdirSync(shell.paths.app, { recursive: true })
    // Links the runtime of the working directory into the fake app folder, so nothing is copied.
    symlinkSync(path.resolve('zuv-runtime'), path.join(shell.paths.app, 'zuv-runtime'))
    const apiUrl = `${workplace.origin()}/zobrin`
    const pluginFolder = path.resolve('dist/runtime-plugins')
    setUpLocalTasks({ apiUrl, pluginFolder, readKeys: keysForRuntime })
  }
  registerServices({ auth: authService, sandbox: sandboxService, chatCache: chatCacheService })
  afterAll(disposeSandboxService)

  installBridge({
    async invoke(channel, ...args) {
      const reply = await invoke(channel, args.map(asData))
      // Pushes sent before the reply were queued earlier, so they reach the page ahead of it.
      await onItsWay()
      return asData(reply)
    },
    send: () => {},
    sendSync: () => ({}),
    on(channel, listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener])
      return () => {}
    },
    pathForFile: () => '',
    expose: (name, value) => Object.assign(globalThis.window, { [name]: value }),
  })

  return {
    shell,
    signInAs: (userId: string) =>
      setAuthEntry('qf_authData', { token: `token of ${userId}`, userInfo: { userId } }),
    // The token has to be spelled as signInAs stores it, or the expiry would name another session.
    expire: (userId: string) => markAuthExpired('test', `token of ${userId}`),
  }
}
