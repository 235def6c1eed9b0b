/*
 * Holds the sessions by key and the single runtime behind them, which is started on first need.
 * `getRuntime` hands all callers the same start, and the runtime's hooks route what it reports
 * back to the session with the matching key. A runtime that fails is dropped from `current`, so
 * the next caller starts another while the sessions stay. After `dispose` no runtime can be
 * started again.
 */
import { messageOf } from '../../../../shared/messageOf'
import { startTiming } from '../../report'
import type { SessionClient } from '../../sandbox/sessionClient'
import { debugLog } from '../debugLog'
import type { ZuvRuntimeInstance } from '../instance/zuvRuntimeInstance'
import { findSession } from './findSession'
import type { LocalDepsOptions } from './localDepsOptions'
import { createLocalSession } from './localSession'
import type { LocalSession } from './localSession'
import { createModelCatalogCache } from './modelCatalog'
import { mapZuvError } from './zuvErrors'

const FALLBACK_SESSION_KEY = 'local-default'

/**
 * The instance is kept beside its promise so that it can be closed even while its start is pending
 * or has failed.
 */
interface StartedRuntime {
  instance: ZuvRuntimeInstance
  ready: Promise<ZuvRuntimeInstance>
}

async function startInstance(instance: ZuvRuntimeInstance): Promise<ZuvRuntimeInstance> {
  const timing = startTiming()
  const report = (fields: object) => timing.end('zuv_host_start', { task_type: 'local', ...fields })
  try {
    await instance.start()
    report({ status: 'success' })
    return instance
  } catch (error) {
    const { code } = mapZuvError(error)
    report({ status: 'fail', error_code: code, error_msg: messageOf(error) })
    // The failure is reported and still passed on, as the callers that wait for `ready` have to
    // learn of it.
    throw error
  }
}

/** All tasks on this machine, and the one runtime that they share. */
export function buildLocalDeps(options: LocalDepsOptions) {
  const { sessionsDir, resolveCwd, persistSessionId, warn } = options
  const sessions = new Map<string, LocalSession>()
  let current: StartedRuntime | undefined
  let isDisposed = false

  const catalog = createModelCatalogCache(async () => {
    const runtime = await getRuntime()
    return runtime.callRpc('session/modelCatalog', {})
  })

  function sessionFor(sessionKey: string): LocalSession {
    const session =
      sessions.get(sessionKey) ??
      createLocalSession(sessionKey, { ...options, getRuntime, getStartedRuntime, catalog })
    sessions.set(sessionKey, session)
    return session
  }

  /** One that fails late takes no successor with it. */
  function discard(runtime: StartedRuntime, error: Error): void {
    debugLog(`[zuv-fatal] ${error.message}`)
    // Cleared before the old instance has closed, so a new request needn't wait for that. If a
    // successor has already taken its place, `current` is left alone.
    if (current === runtime) current = undefined
    warn(`本地运行时致命错误，已丢弃实例并将在下次请求时重建：${error.message}`)
    runtime.instance.close().catch((failure: unknown) => {
      warn(`本地运行时关闭失败（忽略）：${messageOf(failure)}`)
    })
  }

  function startRuntime(): StartedRuntime {
    const instance = options.createRuntime({
      onSessionMade: (key, sessionId) =>
        persistSessionId(key, sessionId).catch((error: unknown) => {
          warn(`本地历史坐标保存失败：${messageOf(error)}`)
        }),
      onItem: (key, item) => sessions.get(key)?.hear(item),
      onContextPressure: (key, value) => sessions.get(key)?.hearContextPressure(value),
      // Makes the session when there is none, unlike the other hooks, because a request has to be
      // answered even if no page ever opened this task.
      onInteraction: (key, interaction) => sessionFor(key).hearAsked(interaction),
      onInteractionCancelled: (key, interaction) => sessions.get(key)?.hearWithdrawn(interaction),
      onFatalError: (error) => discard(started, error),
    })
    // `onFatalError` refers to this constant, so the hook may fire only after the assignment is
    // done.
    const started = { instance, ready: startInstance(instance) }
    // Lets the next call try again after a failed start. Callers still see the error, since they
    // wait for `ready` itself and not for this handled copy.
    started.ready.catch(() => {
      if (current === started) current = undefined
    })
    return started
  }

  /** Starts it when none runs; all callers share one start. */
  async function getRuntime(): Promise<ZuvRuntimeInstance> {
    // By now the next user may have one, and two in the same home end each other.
    if (isDisposed) throw new Error('本地运行时已停止')
    // Nothing is awaited between the test and the assignment, so two calls at once can't start two
    // runtimes.
    current ??= startRuntime()
    return current.ready
  }

  /** For what only ends something. */
  const getStartedRuntime = async () => current?.ready.catch(() => undefined)

  return {
    getRuntime,
    clientFor: (sessionKey = FALLBACK_SESSION_KEY): SessionClient => sessionFor(sessionKey),
    findSession: async (sessionKey: string) =>
      findSession(await getRuntime(), resolveCwd(sessionKey), sessionsDir, warn),

    listModels(force = false) {
      if (force) catalog.invalidate()
      return catalog.list()
    },
    invalidateModels: catalog.invalidate,

    /** Left running, it would keep the sessions from the program's next run. */
    async dispose(): Promise<void> {
      // The flag is set before the close is awaited, so a request that comes during the shutdown
      // is refused and can't start a runtime.
      const last = current
      isDisposed = true
      current = undefined
      await last?.instance.close().catch((error: unknown) => {
        warn(`本地运行时退出回收失败：${messageOf(error)}`)
      })
    },
  }
}

export type LocalDeps = ReturnType<typeof buildLocalDeps>
