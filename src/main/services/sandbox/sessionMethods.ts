import type { InitSessionResult } from '../../../shared/hostServices'
import { normalizeTaskType } from '../../../shared/taskType'
import type {
  ContentBlock,
  PromptOptions,
  PromptResult,
  QuestionAnswers,
} from '../../../shared/session'
import { hostLog } from '../log/hostLog'
import { reportError } from '../report'
import { buildConnectFailureReport } from './cloud/connectErrors'
import {
  clearChatSandboxCache,
  clearChatSandboxId,
  clearChatSessionCoord,
  getChatSandboxId,
  getChatSessionCoord,
} from './coords/coordStore'
import { resolveLocalChatCoord } from './coords/localCoords'
import { getLocalSessions } from './coords/localSessions'
import { applyReadonlyFsRecovery, recoverFromReadonlyFs, rethrowFriendly } from './failures'
import { buildOrchestratorDeps } from './orchestrator/cloudDeps'
import { initSession, rebuildSession } from './orchestrator/initSession'
import { checkSandboxAlive } from './orchestrator/liveness'
import { providerRegistry } from './orchestrator/providerRegistry'
import { isSessionBusyError, resetChatInitSlots } from './orchestrator/restoreSlots'
import type { InitSessionParams } from './orchestrator/types'
import { resetChatPromptSlots, withChatPromptSlot } from './promptSlots'
import { getSessionFor, knownSession, takeAllSessions, takeSession } from './sessionRegistry'
import { DEFAULT_SESSION_KEY } from './sessionKey'

/** Splits what steers the host from what goes on to the agent. */
export function extractPromptMeta(options?: PromptOptions) {
  const { sessionKey, slotScope, ...rest } = options ?? {}
  return {
    key: typeof sessionKey === 'string' && sessionKey ? sessionKey : DEFAULT_SESSION_KEY,
    slotScope: typeof slotScope === 'string' ? slotScope : '',
    rest: Object.keys(rest).length > 0 ? rest : undefined,
  }
}

async function failSession(
  error: unknown,
  params: InitSessionParams,
  stage: 'init' | 'rebuild',
): Promise<never> {
  const { sessionKey } = params
  await recoverFromReadonlyFs(error, sessionKey)
  reportError(buildConnectFailureReport({ error, stage, sessionKey }))
  return rethrowFriendly(error)
}

const depsOf = (params: InitSessionParams) =>
  buildOrchestratorDeps(params.scene, params.sessionKey, params.taskType)

const ignoringFailure = (what: string, work: Promise<unknown>) =>
  work.catch((error: unknown) => hostLog.warn(`[sandboxService] ${what} failed:`, error))

export async function disposeSandboxService(): Promise<void> {
  const sessions = takeAllSessions()
  resetChatPromptSlots()
  resetChatInitSlots()
  await Promise.allSettled(sessions.map((session) => session.disconnect()))
}

/** Sessions of the page: opened, prompted, answered and ended by their keys. */
export const sessionMethods = {
  async initSession(params: InitSessionParams): Promise<InitSessionResult> {
    try {
      const result = await initSession(params, depsOf(params))
      const { sessionKey } = params
      // A local task without a runtime runs in the cloud, and counts as a cloud task from here on.
      providerRegistry.register({ sessionKey, sandboxId: result.sandboxId, taskType: 'cloud' })
      return result
    } catch (error) {
      if (isSessionBusyError(error)) throw error
      return failSession(error, params, 'init')
    }
  },

  rebuildSession: (params: InitSessionParams): Promise<InitSessionResult> =>
    rebuildSession(params, depsOf(params)).catch((error: unknown) =>
      failSession(error, params, 'rebuild'),
    ),

  async prompt(input: string | ContentBlock[], options?: PromptOptions): Promise<PromptResult> {
    const { key, slotScope, rest } = extractPromptMeta(options)
    const send = () => getSessionFor(key).prompt(input, rest)
    if (slotScope !== 'chat') return send().catch((error) => failPrompt(error, key))
    return withChatPromptSlot(key, () => send().catch((error) => failPrompt(error, key)))
  },

  cancel: async (sessionKey?: string) => getSessionFor(sessionKey).cancel(),

  answerQuestion: async (toolCallId: string, answers: QuestionAnswers, sessionKey?: string) =>
    getSessionFor(sessionKey).answerQuestion(toolCallId, answers),
  cancelQuestion: async (toolCallId: string, _reason?: string, sessionKey?: string) =>
    getSessionFor(sessionKey).cancelQuestion(toolCallId),
  hasPendingQuestionRequest: async (sessionKey?: string) =>
    getSessionFor(sessionKey).hasPendingQuestionRequest(),
  answerApproval: async () => ({
    ok: false,
    error: '当前会话不支持审批（云端沙箱无审批通道）',
  }),
  readAttachment: async () => ({
    ok: false,
    error: '当前会话不支持按 attachmentId 读取附件',
  }),

  async disconnect(sessionKey?: string): Promise<void> {
    await knownSession(sessionKey)?.disconnect()
  },

  async removeSession(sessionKey?: string): Promise<void> {
    const client = takeSession(sessionKey)
    if (!client) return
    await ignoringFailure('cancel', client.cancel())
    await ignoringFailure('disconnect', client.disconnect())
  },

  /** Only on the user's own choice: the task can't reach its old history afterwards. */
  async resetSandboxForSession(sessionKey?: string) {
    const client = takeSession(sessionKey)
    clearChatSandboxId()
    const historyDropped = clearChatSessionCoord(sessionKey || DEFAULT_SESSION_KEY)
    if (client) await ignoringFailure('disconnect', client.disconnect())
    return { ok: true, historyDropped }
  },

  async reportReadonlyFs(report: { sessionKey?: string; rawMessage?: string }) {
    await applyReadonlyFsRecovery(report?.sessionKey, report?.rawMessage ?? '')
    return { ok: true }
  },

  async clearSandboxCache() {
    const cleared = clearChatSandboxCache()
    providerRegistry.clear()
    await disposeSandboxService()
    hostLog.info('[sandboxService] sandbox cache cleared', cleared)
    return cleared
  },

  checkSandboxAlive: (request: {
    dataLink: string
    token: string
    sandboxId: string
    sessionId: string
  }) => {
    const { dataLink, token, sandboxId, sessionId } = request
    return checkSandboxAlive(dataLink, token, sandboxId, sessionId, buildOrchestratorDeps(''))
  },

  getUserSandboxId: async () => getChatSandboxId(),

  async hasSessionCoord(sessionKey: string, taskType?: string): Promise<boolean> {
    if (!sessionKey) return false
    // Without a runtime a local task runs in the cloud, and so its coordinate is there.
    if (normalizeTaskType(taskType) === 'local' && getLocalSessions().isAvailable())
      return (await resolveLocalChatCoord(sessionKey)) !== null
    return getChatSessionCoord(sessionKey, 'cloud') !== null
  },
}

async function failPrompt(error: unknown, key: string): Promise<never> {
  await recoverFromReadonlyFs(error, key)
  return rethrowFriendly(error)
}
