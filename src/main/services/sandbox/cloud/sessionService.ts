/*
 * Puts the parts of a cloud session together into the one client object that the host talks to.
 * The connector, the prompt turn and the questions share a single core, which holds the session,
 * the connect info, the connection state and the events. Calls go to the part in charge, while the
 * getters read the core afresh and so follow each reconnect. Operations without a cloud
 * counterpart answer with a fixed refusal instead of throwing.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { AvailableModel, ContentBlock, PromptOptions } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import { pauseCloudAgentSandbox } from '../backend/conversationApi'
import type { ConnectInfo, RestoreOptions, SessionClient } from '../sessionClient'
import { createClientCore } from './clientCore'
import type { ClientCallbacks } from './clientCore'
import { createConnector } from './connector'
import { createPromptTurn } from './promptTurn'
import { createQuestions } from './questions'

const LAST_HTTP_ERROR_TTL_MS = 60_000
const PAUSE_SETTLE_MS = 1_000

interface SessionServiceDeps {
  onModelsHydrated?(models: AvailableModel[], currentModelId: string): void
}

/** The host's connection to one agent session in a cloud sandbox. */
export function createSessionService(
  callbacks: ClientCallbacks = {},
  { onModelsHydrated = () => {} }: SessionServiceDeps = {},
) {
  const core = createClientCore(callbacks)
  const questions = createQuestions(core)
  const connector = createConnector(core, questions, onModelsHydrated)
  const turn = createPromptTurn(core, connector, questions)
  const { connect, disconnect, restore, retryReconnect } = connector

  const info = () => core.info
  return {
    connect,
    // The session is looked up only after restore has settled; isAnswering is undefined when the
    // core holds none by then.
    async restoreSession(place: ConnectInfo, options: RestoreOptions = {}) {
      await restore(place, Boolean(options.skipHistoryReplay))
      return { isAnswering: core.session?.isAnswering }
    },
    disconnect,
    retryReconnect,

    async pauseAndReconnect(): Promise<void> {
      // Taken before disconnecting, so that the pause and the restore both use the same place
      // whatever disconnect does to the core.
      const last = core.lastInfo
      if (!last?.sandboxId)
        return hostLog.warn('[sessionService] pauseAndReconnect: no sandbox to pause')
      await disconnect()
      reportBusiness({ name: 'sandbox_manual_pause_retry_click', sandbox_id: last.sandboxId })
      // A failed pause is only logged: the connection is already closed at this point, and the
      // restore below must still bring it back.
      await pauseCloudAgentSandbox(last.sandboxId).catch((error: unknown) => {
        hostLog.warn('[sessionService] pause failed:', error)
      })
      await wait(PAUSE_SETTLE_MS)
      await restore(last, false)
    },

    // Throws without a session and passes on a failure, whereas updateSession logs both cases and
    // resolves, so its callers can't tell a skipped patch from an applied one.
    async setModel(modelId: string): Promise<void> {
      if (!core.session) throw new Error('[sessionService] session not connected')
      await core.session.setModel(modelId)
    },

    async updateSession(patch: object): Promise<void> {
      if (!core.session)
        return hostLog.warn('[sessionService] updateSession: session not connected, skipping')
      await core.session.update(patch).catch((error: unknown) => {
        hostLog.warn('[sessionService] updateSession failed:', error)
      })
    },

    prompt: (input: string | ContentBlock[], options?: PromptOptions) =>
      turn.prompt(input, options),
    cancel: turn.cancel,
    forceEndPrompt: turn.forceEndPrompt,
    getCurrentDialogueId: turn.getCurrentDialogueId,
    answerQuestion: questions.answerQuestion,
    cancelQuestion: questions.cancelQuestion,
    answerApproval: async () => ({
      ok: false,
      error: '当前会话不支持审批（云端沙箱无审批通道）',
    }),
    readAttachment: async () => ({
      ok: false as const,
      error: '当前会话不支持按 attachmentId 读取附件',
    }),
    hasPendingQuestionRequest: questions.hasPendingQuestionRequest,

    onConnectionLost: (listener: (reason?: string) => void) => core.on('lost', listener),
    onReconnected: (listener: () => void) => core.on('reconnected', listener),
    onReconnectFailed: (listener: () => void) => core.on('reconnectFailed', listener),

    getConnectionState: () => core.connectionState,
    getSessionId: () => info()?.sessionId ?? '',
    // Uses || rather than ??, so an empty sandboxId falls through to the data endpoint as well.
    getSandboxId: () => info()?.sandboxId || info()?.dataEndpoint || '',
    getRuntimeId: () => info()?.runtimeId ?? '',
    getDataEndpoint: () => info()?.dataEndpoint ?? '',
    getSandboxToken: () => info()?.token ?? '',
    isPrompting: () => core.isPrompting,
    isSessionExpired: () => core.isSessionExpired,
    // Expiry happens on reading, without a timer. A failure that is exactly 60,000 ms old is still
    // returned; one millisecond later it is dropped from the core and the result is null.
    getLastHttpError() {
      const failure = core.lastHttpError
      if (failure && Date.now() - failure.at > LAST_HTTP_ERROR_TTL_MS)
        core.lastHttpError = undefined
      return core.lastHttpError ?? null
    },
  } satisfies SessionClient & Record<string, unknown>
}

export type CloudSessionClient = ReturnType<typeof createSessionService>
