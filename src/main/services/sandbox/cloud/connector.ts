import { SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import type { AvailableModel } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness, reportError } from '../../report'
import type { ConnectInfo } from '../sessionClient'
import { openAgentSession } from './agentClient'
import type { AgentFetch, AgentSession } from './agentClient'
import { runWithBackoff } from './backoff'
import type { ClientCore } from './clientCore'
import { buildConnectFailureReport } from './connectErrors'
import type { ConnectPath } from './connectErrors'
import { createConnectReports, sandboxOf } from './connectReports'
import type { ConnectReports } from './connectReports'
import { createHistoryReplay } from './historyReplay'
import type { HistoryReplay } from './historyReplay'
import { createMessageRouter } from './messageRouter'
import type { Questions } from './questions'
import { superseded } from './superseded'
import { timedRequest } from './timedRequest'

const RECONNECT_DELAYS_MS = [2_000, 5_000, 10_000]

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
  onModelsHydrated: (models: AvailableModel[], currentModelId: string) => void,
) {
  let running: (Attempt & { done: Promise<void> }) | undefined
  let reconnecting: Promise<void> | undefined
  let repairing: Promise<void> | undefined
  let replay: HistoryReplay | undefined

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

  async function open(
    info: ConnectInfo,
    options: EstablishOptions,
    epoch: number,
    reports: ConnectReports,
  ): Promise<AgentSession> {
    const isOvertaken = () => core.epoch !== epoch
    let isStreamClosed = false
    let opened: AgentSession | undefined
    const ownReplay =
      options.path === 'restore'
        ? createHistoryReplay({
            skip: Boolean(options.skipHistoryReplay),
            isPrompting: () => core.isPrompting,
            isStreamClosed: () => isStreamClosed || isOvertaken(),
            deliver: (frame) => void (isOvertaken() || core.deliver(frame)),
          })
        : undefined
    replay = ownReplay
    const route = createMessageRouter({
      core,
      questions,
      replay: ownReplay,
      onModels: onModelsHydrated,
      onSessionNotBound: () => void (isOvertaken() || handleSessionNotBound()),
    })
    const send: AgentFetch = (purpose, url, init) => {
      reports.requested(purpose)
      return timedRequest(url, init, {
        purpose,
        sandboxId: sandboxOf(info),
        onHttpError: (failure) => void (core.lastHttpError = failure),
      })
    }
    const session = (opened = await openAgentSession({
      place: info,
      fetch: send,
      onAnswered: reports.answered,
      onMessage: (message) => void (isOvertaken() || route(message)),
      onClosed(reason) {
        isStreamClosed = true
        if (isOvertaken()) return
        const where = `sessionId=${info.sessionId}, sandboxId=${info.sandboxId}`
        hostLog.warn(`[sessionService] SSE stream closed: reason=${reason}, ${where}`)
        // A stream that ends while it is being opened fails that attempt.
        if (opened && core.session === opened) handleConnectionLost(reason)
      },
    }))
    if (ownReplay && !(await ownReplay.waitForQuiet())) reports.historyTooLong(ownReplay.captured())
    if (!isOvertaken()) ownReplay?.open(session.id, session.isAnswering)
    return session
  }

  async function establish(info: ConnectInfo, options: EstablishOptions): Promise<void> {
    const { path, isQuiet = false } = options
    const epoch = core.epoch
    const reports = createConnectReports(info, path, isQuiet)
    // Two streams would tell the same text twice.
    core.session?.close(true)
    questions.reset()
    core.setSessionExpired(false)
    if (!isQuiet) core.setConnectionState('connecting')
    core.info = info
    let session: AgentSession
    try {
      session = await open(info, options, epoch, reports)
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
    if (core.epoch !== epoch) {
      session.close()
      return endOvertaken()
    }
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

  async function reconnect(reason: string): Promise<void> {
    const info = core.lastInfo
    const epoch = core.epoch
    const fail = (error: unknown, attempt: number) => {
      core.setConnectionState('error')
      const details = { error, stage: 'reconnect', attempt, trigger: reason } as const
      reportError(buildConnectFailureReport({ ...details, sessionId: info?.sessionId }))
      core.emit('reconnectFailed')
    }
    if (!info) return fail(new Error('缺少上次连接信息，无法重连'), 1)
    const outcome = await runWithBackoff(
      RECONNECT_DELAYS_MS,
      () => establish(info, QUIET_RESTORE),
      {
        // A session that the agent has given up can't come back.
        shouldAbort: () => core.epoch !== epoch || core.connectionState !== 'reconnecting',
        onAttemptFailed: (index, error) =>
          hostLog.warn(
            `[sessionService] reconnect attempt ${index + 1}:`,
            (error as Error).message,
          ),
      },
    )
    if (core.epoch !== epoch) return
    if (outcome.ok) core.emit('reconnected')
    else if (!outcome.aborted && core.connectionState === 'reconnecting')
      fail(outcome.lastError, outcome.attempts)
  }

  function startReconnect(reason: string): void {
    core.setConnectionState('reconnecting')
    core.emit('lost', reason)
    const own = reconnect(reason)
      .catch((error: unknown) => hostLog.error('[sessionService] reconnect failed:', error))
      .finally(() => {
        if (reconnecting === own) reconnecting = undefined
      })
    reconnecting = own
  }

  function handleConnectionLost(reason: string): void {
    if (['reconnecting', 'disconnected', 'error'].includes(core.connectionState)) return
    const { lastInfo } = core
    const where = `session=${lastInfo?.sessionId} sandbox=${lastInfo?.sandboxId}`
    hostLog.warn(`[sessionService] connection lost: ${reason} ${where}`)
    if (lastInfo) startReconnect(reason)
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
      if (core.connectionState !== 'error' || !core.lastInfo || reconnecting) return false
      startReconnect('manual_retry')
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
      if (reconnecting) await reconnecting
      // What was meant for one conversation must not reach the one that took its place.
      if (core.lastInfo && core.lastInfo.sessionId !== wanted) throw superseded()
      if (!isBroken() || !core.lastInfo) return
      hostLog.warn(`[sessionService] restoring ${core.lastInfo.sessionId} before a prompt`)
      repairing ??= establish(core.lastInfo, QUIET_RESTORE).finally(() => (repairing = undefined))
      await repairing
    },
    isReconnecting: () => reconnecting !== undefined || core.connectionState === 'reconnecting',
  }
}

export type Connector = ReturnType<typeof createConnector>
