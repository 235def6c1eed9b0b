import { AGENT_LOST, SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import type { ConnectInfo } from '../sessionClient'
import type { ClientCore } from './clientCore'
import type { ConnectPath } from './connectErrors'
import { createConnectReports, sandboxOf } from './connectReports'
import type { HistoryReplay } from './historyReplay'
import { openSession } from './openSession'
import type { SessionListener } from './openSession'
import type { Questions } from './questions'
import { createReconnects } from './reconnects'
import { superseded } from './superseded'

interface EstablishOptions {
  path: ConnectPath
  skipHistoryReplay?: boolean
  /** A reconnect keeps the state that it is in until it succeeds. */
  isQuiet?: boolean
}

/** The page still holds the whole conversation. */
const QUIET_RESTORE: EstablishOptions = { path: 'restore', skipHistoryReplay: true, isQuiet: true }

interface Attempt {
  info: ConnectInfo
  options: EstablishOptions
}

/** A page that was opened anew needs the past, which the attempt of the one before may leave out. */
const serves = (running: Attempt, { info, options }: Attempt) =>
  running.info.runtimeId === info.runtimeId &&
  running.info.sessionId === info.sessionId &&
  (!running.options.skipHistoryReplay || options.skipHistoryReplay)

/** Makes, keeps and ends the connection to the agent. */
export function createConnector(
  core: ClientCore,
  questions: Questions,
  onModels: SessionListener['onModels'],
) {
  let running: (Attempt & { done: Promise<void> }) | undefined
  let repairing: Promise<void> | undefined
  let replay: HistoryReplay | undefined
  const reconnects = createReconnects(core, (info) => establish(info, QUIET_RESTORE))

  function handleSessionNotBound(): void {
    if (core.connectionState === 'error' || core.connectionState === 'disconnected') return
    const info = core.info ?? core.lastInfo
    hostLog.warn('[sessionService] session not bound', info?.sessionId)
    reportBusiness({
      name: 'session_not_bound',
      status: 'fail',
      sandbox_id: sandboxOf(info),
      session_id: info?.sessionId,
      runtime_id: info?.runtimeId,
    })
    core.setSessionExpired(true)
    core.setConnectionState('error')
    core.emit('reconnectFailed')
  }

  function disconnect(): void {
    core.epoch++
    running = undefined
    core.setConnectionState('disconnected')
    replay?.dispose()
    const { session } = core
    Object.assign(core, { session: undefined, info: undefined, lastInfo: undefined })
    core.setPrompting(false)
    session?.close()
  }

  const listener: SessionListener = {
    onModels,
    onSessionNotBound: handleSessionNotBound,
    // A stream that ends while it is being opened fails that attempt.
    onClosed: (reason, session) =>
      void (session && core.session === session && handleConnectionLost(reason)),
  }

  async function establish(info: ConnectInfo, options: EstablishOptions): Promise<void> {
    const { path, skipHistoryReplay = false, isQuiet = false } = options
    const { epoch } = core
    const reports = createConnectReports(info, path, isQuiet)
    // Two streams would tell the same text twice.
    core.session?.close(true)
    questions.reset()
    core.setSessionExpired(false)
    if (!isQuiet) core.setConnectionState('connecting')
    core.info = info
    let opened: Awaited<ReturnType<typeof openSession>>
    try {
      const opening = { epoch, info, path, skipHistoryReplay, reports }
      opened = await openSession(core, questions, listener, opening)
    } catch (error) {
      if (core.epoch !== epoch) return endOvertaken()
      const failure = reports.failed(error)
      if ((error as { code?: unknown }).code === SESSION_NOT_BOUND_CODE) {
        handleSessionNotBound()
        core.setSessionExpired(true)
      }
      if (!isQuiet) {
        core.setConnectionState('error')
        core.info = undefined
      }
      throw failure
    }
    const { session } = opened
    if (core.epoch !== epoch) {
      session.close()
      return endOvertaken()
    }
    replay = opened.replay
    core.session = session
    core.info = core.lastInfo = { ...info, sessionId: session.id }
    reports.succeeded()
    core.setConnectionState('connected')
    if (session.isClosed()) handleConnectionLost('sse_eof')
  }

  /** A disconnect ends the attempt quietly; another session in its place is a failure to its caller. */
  function endOvertaken(): void {
    if (core.connectionState !== 'disconnected') throw superseded()
  }

  /** One attempt at a time: the same one is shared, another one takes over. */
  async function start(info: ConnectInfo, options: EstablishOptions): Promise<void> {
    if (running && serves(running, { info, options })) return running.done
    if (core.connectionState !== 'idle') disconnect()
    core.epoch++
    const own = { info, options, done: establish(info, options) }
    running = own
    try {
      await own.done
    } finally {
      if (running === own) running = undefined
    }
  }

  function handleConnectionLost(reason: string): void {
    if (['reconnecting', 'disconnected', 'error'].includes(core.connectionState)) return
    const { lastInfo } = core
    const where = `session=${lastInfo?.sessionId} sandbox=${lastInfo?.sandboxId}`
    hostLog.warn(`[sessionService] connection lost: ${reason} ${where}`)
    // Whoever waits for a prompt of its own hears of it by that.
    if (!core.isPrompting)
      core.deliver({ sessionId: lastInfo?.sessionId, update: { sessionUpdate: AGENT_LOST } })
    if (lastInfo) reconnects.start(reason)
    else core.setConnectionState('error')
  }

  return {
    connect: (info: ConnectInfo) => start(info, { path: 'connect' }),
    restore: (info: ConnectInfo, skipHistoryReplay: boolean) =>
      start(info, { path: 'restore', skipHistoryReplay }),
    disconnect: async () => disconnect(),
    handleConnectionLost,
    handleSessionNotBound,

    retryReconnect(): boolean {
      if (core.connectionState !== 'error' || !core.lastInfo || reconnects.running()) return false
      reconnects.start('manual_retry')
      return true
    },

    /** Before a prompt: waits for a running reconnect, or restores a broken connection. */
    async ensureConnected(): Promise<void> {
      // The session of before a reconnect is closed as soon as the new one stands.
      const isBroken = () =>
        !core.session ||
        core.session.isClosed() ||
        ['reconnecting', 'error'].includes(core.connectionState)
      if (!isBroken()) return
      const wanted = core.lastInfo?.sessionId
      await reconnects.running()
      // What was meant for one conversation must not reach the one that took its place.
      if (core.lastInfo && core.lastInfo.sessionId !== wanted) throw superseded()
      if (!isBroken() || !core.lastInfo) return
      hostLog.warn(`[sessionService] restoring ${core.lastInfo.sessionId} before a prompt`)
      repairing ??= establish(core.lastInfo, QUIET_RESTORE).finally(() => (repairing = undefined))
      await repairing
    },
    isReconnecting: () =>
      reconnects.running() !== undefined || core.connectionState === 'reconnecting',
  }
}

export type Connector = ReturnType<typeof createConnector>
