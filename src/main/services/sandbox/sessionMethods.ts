/*
 * Serves the page's requests about its agent sessions: opening or rebuilding them, sending prompts
 * and answers, and ending them. A session key selects a kind of session, and that kind supplies
 * the client that does the work; cloud clients are kept in a registry by key. Opening goes through
 * the orchestrator with dependencies built from the request, and its failures are reported before
 * they reach the page in friendlier form. Coordinates of earlier chats are stored apart from the
 * clients, so dropping a client and forgetting its history are separate steps.
 */
import type { ApprovalAnswer, InitSessionResult } from '../../../shared/hostServices'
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
import { bindWaiting, waitingBinding } from './coords/waitingBindings'
import {
  applyReadonlyFsRecovery,
  recoverFromReadonlyFs,
  rethrowFriendly,
  rethrowLocalService,
} from './failures'
import { initSession, rebuildSession } from './orchestrator/initSession'
import { checkSandboxAlive } from './orchestrator/liveness'
import { buildOrchestratorDeps } from './orchestrator/orchestratorDeps'
import { providerRegistry } from './orchestrator/providerRegistry'
import { isSessionBusyError, resetChatInitSlots } from './orchestrator/restoreSlots'
import type { InitSessionParams, OrchestratorDeps } from './orchestrator/types'
import { resetChatPromptSlots, withChatPromptSlot } from './promptSlots'
import { DEFAULT_SESSION_KEY } from './sessionKey'
import { kindForTask, kindOfSession, takeClient } from './sessionKinds'
import { getSessionFor, knownSession, takeAllSessions, takeSession } from './sessionRegistry'

/** Splits what steers the host from what goes on to the agent. */
function extractPromptMeta(options?: PromptOptions) {
  // Both host fields are taken out here, so the agent never receives them. With { sessionKey: 'a',
  // slotScope: 'chat' } nothing is left over and rest becomes undefined instead of an empty
  // object; a key that is empty or no string falls back to the default one.
  const { sessionKey, slotScope, ...rest } = options ?? {}
  return {
    key: typeof sessionKey === 'string' && sessionKey ? sessionKey : DEFAULT_SESSION_KEY,
    slotScope: typeof slotScope === 'string' ? slotScope : '',
    rest: Object.keys(rest).length > 0 ? rest : undefined,
  }
}

/**
 * Shared end of a failed init or rebuild. The report is built from the raw error, before
 * rethrowFriendly changes what the page gets to see.
 */
async function failSession(
  error: unknown,
  sessionKey: string | undefined,
  { provider }: OrchestratorDeps,
  stage: 'init' | 'rebuild',
): Promise<never> {
  // Only a cloud sandbox has this recovery, and it is awaited so that it has finished before the
  // page learns of the failure and may try again.
  if (provider === 'cloud') await recoverFromReadonlyFs(error, sessionKey)
  reportError(buildConnectFailureReport({ error, stage, sessionKey }))
  return rethrowFriendly(error)
}

const depsOf = (params: InitSessionParams) =>
  buildOrchestratorDeps(params.scene, params.sessionKey, params.taskType)

const clientOf = (sessionKey?: string) => kindOfSession(sessionKey).clientFor(sessionKey)

/**
 * Turns a rejection into a warning, so that the cleanup step after it still runs.
 */
const ignoringFailure = (what: string, work: Promise<unknown>) =>
  work.catch((error: unknown) => hostLog.warn(`[sandboxService] ${what} failed:`, error))

/**
 * The registry is emptied before the first await, so a session asked for meanwhile gets a new
 * client and not one that is closing. With allSettled, one failed disconnect neither stops the
 * others nor rejects the whole.
 */
export async function disposeSandboxService(): Promise<void> {
  const sessions = takeAllSessions()
  resetChatPromptSlots()
  resetChatInitSlots()
  await Promise.allSettled([
    ...sessions.map((session) => session.disconnect()),
    getLocalSessions().dispose(),
  ])
}

/** Sessions of the page: opened, prompted, answered and ended by their keys. */
export const sessionMethods = {
  async initSession(params: InitSessionParams): Promise<InitSessionResult> {
    const { sessionKey } = params
    const deps = depsOf(params)
    const { provider } = deps
    try {
      const result = await initSession(params, deps)
      // Registered only after success, because the sandbox id comes from the result.
      providerRegistry.register({ sessionKey, sandboxId: result.sandboxId, taskType: provider })
      // Notifications of a local session carry its key.
      return provider === 'local' && sessionKey ? { ...result, sessionId: sessionKey } : result
    } catch (error) {
      // A busy session goes on unchanged: no recovery, no failure report and no rewording, so the
      // caller can still recognise it.
      if (isSessionBusyError(error)) throw error
      return failSession(error, sessionKey, deps, 'init')
    }
  },

  rebuildSession(params: InitSessionParams): Promise<InitSessionResult> {
    const deps = depsOf(params)
    // The bare name means the imported function: a method in an object literal adds no name to its
    // own scope, so this doesn't call itself.
    return rebuildSession(params, deps).catch((error: unknown) =>
      failSession(error, params.sessionKey, deps, 'rebuild'),
    )
  },

  async prompt(input: string | ContentBlock[], options?: PromptOptions): Promise<PromptResult> {
    const { key, slotScope, rest } = extractPromptMeta(options)
    bindWaiting()
    const kind = kindOfSession(key)
    // The client is looked up when the prompt is really sent. A prompt held back for its slot
    // therefore doesn't cling to a client that has been taken out of the registry in the meantime.
    const send = () => kind.clientFor(key).prompt(input, rest)
    if (kind.taskType === 'local') return send().catch(rethrowLocalService)
    if (slotScope !== 'chat') return send().catch((error) => failPrompt(error, key))
    // The failure is handled inside the slot, so recovery is over before the slot's work counts as
    // finished.
    return withChatPromptSlot(key, () => send().catch((error) => failPrompt(error, key)))
  },

  cancel: async (sessionKey?: string) => clientOf(sessionKey).cancel(),

  answerQuestion: async (toolCallId: string, answers: QuestionAnswers, sessionKey?: string) =>
    clientOf(sessionKey).answerQuestion(toolCallId, answers),
  cancelQuestion: async (toolCallId: string, _reason?: string, sessionKey?: string) =>
    clientOf(sessionKey).cancelQuestion(toolCallId),
  hasPendingQuestionRequest: async (sessionKey?: string) =>
    getSessionFor(sessionKey).hasPendingQuestionRequest(),
  answerApproval: async (answer: ApprovalAnswer) =>
    clientOf(answer.sessionKey).answerApproval(answer),
  readAttachment: async (request: { attachmentId: string; sessionKey?: string }) =>
    clientOf(request.sessionKey).readAttachment(request.attachmentId),

  // Looks the client up without making one, since there is no use in creating a client just to
  // close it. It stays registered under its key.
  async disconnect(sessionKey?: string): Promise<void> {
    await knownSession(sessionKey)?.disconnect()
  },

  async removeSession(sessionKey?: string): Promise<void> {
    const client = takeClient(sessionKey)
    if (!client) return
    // Cancel comes first because it needs the connection; if it fails, the disconnect is still
    // tried.
    await ignoringFailure('cancel', client.cancel())
    await ignoringFailure('disconnect', client.disconnect())
  },

  /** Only on the user's own choice: the task can't reach its old history afterwards. */
  async resetSandboxForSession(sessionKey?: string) {
    // Everything up to the disconnect runs without an await, so no other request can see the
    // client gone but the old coordinates still in place.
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

  getWaitingBinding: async (sessionKey: string) => waitingBinding(sessionKey) ?? null,

  // A local chat may need an asynchronous lookup, while the cloud coordinate is read straight from
  // the store. An empty key has no coordinate and doesn't fall back to the default session here.
  async hasSessionCoord(sessionKey: string, taskType?: string): Promise<boolean> {
    if (!sessionKey) return false
    if (kindForTask(taskType, sessionKey).taskType === 'local')
      return (await resolveLocalChatCoord(sessionKey)) !== null
    return getChatSessionCoord(sessionKey, 'cloud') !== null
  },
}

/**
 * For prompts that are not local; unlike failSession it sends no connect report.
 */
async function failPrompt(error: unknown, key: string): Promise<never> {
  await recoverFromReadonlyFs(error, key)
  return rethrowFriendly(error)
}
