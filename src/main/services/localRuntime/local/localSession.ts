/*
 * Presents one task on this machine as a session client and passes on what the runtime tells of
 * it. Calls from the page go to the shared runtime or to `turns`, which runs and stops messages;
 * the `hear` methods take the opposite way and turn runtime items into notifications for the
 * current listener. `connect` or `restoreSession` sets that listener and `disconnect` removes it.
 * The stop reason heard during a turn is shared with `prompt`, which reports it when the turn
 * ends.
 */
import type { ContextPressure, FollowItem } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import { AGENT_LOST } from '../../../../shared/session'
import type { PromptOptions, SessionNotification } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import type {
  ConnectInfo,
  NotificationListener,
  RestoreOptions,
  RestoreOutcome,
  SessionClient,
} from '../../sandbox/sessionClient'
import type { Interaction } from '../interactions/zuvInteractions'
import {
  contextPressureUsage,
  createZuvNotificationAdapter,
} from '../notifications/notificationAdapter'
import { createLocalTurns } from './localTurns'
import type { LocalContext } from './localTurns'
import { hasLocalSession } from './storedSessions'

/** What the runtime tells of a session. */
interface LocalSessionEars {
  hear(item: FollowItem): void
  hearContextPressure(value: ContextPressure): void
  hearAsked(interaction: Interaction): void
  hearWithdrawn(interaction: Interaction): void
}

/**
 * A plan review goes out as an approval, since its request has the same shape. A question uses its
 * request id as the tool call id, which is how the page's answer finds its way back.
 */
const interactionUpdate = ({ kind, request }: Interaction): SessionNotification['update'] =>
  kind === 'userQuestion'
    ? { sessionUpdate: '_spindrel-ext/question', toolCallId: request.requestId, request }
    : { sessionUpdate: '_spindrel-ext/approval', request }

/**
 * Empty lines are dropped: `a\n\nb` gives `a` and `b`, and an empty text gives no entries.
 */
const splitLines = (text: string) => text.split('\n').filter(Boolean)

/** A task whose agent works on this machine. */
export function createLocalSession(
  sessionKey: string,
  context: LocalContext,
): SessionClient & LocalSessionEars {
  const { getRuntime, getStartedRuntime, sessionsDir, resolveCwd, catalog, warn } = context
  const adapt = createZuvNotificationAdapter()
  const turns = createLocalTurns(sessionKey, context)
  // Undefined while no page is attached. Notifications are then dropped, and requests are refused
  // by `hearAsked`.
  let listener: NotificationListener | undefined
  let stopReason = ''

  // The key is put last so that it replaces a session id the notification may carry; the page
  // knows the task by its key.
  const tell = (notification: SessionNotification) =>
    listener?.({ ...notification, sessionId: sessionKey })

  /** With its searches in the name of whoever is signed in now. */
  async function openRuntime() {
    const runtime = await getRuntime()
    // Not awaited, so a slow or failing sync neither delays nor prevents the opening of the
    // session.
    runtime.syncSearchConfig().catch((error: unknown) => {
      hostLog.warn('[sandboxService] 联网搜索配置同步失败：', messageOf(error))
    })
    return runtime
  }

  // An empty id means that there was no history to lose: no warning is given, `historyLost` is
  // false and the id is left out of the result.
  async function makeSession(lostSessionId: string): Promise<RestoreOutcome> {
    if (lostSessionId)
      warn(`本地会话历史已丢失（${sessionKey}）：${lostSessionId} 不在本机，将新建空会话`)
    const runtime = await getRuntime()
    await runtime.createSession(sessionKey, resolveCwd(sessionKey))
    return { historyLost: Boolean(lostSessionId), ...(lostSessionId && { lostSessionId }) }
  }

  async function answer(requestId: string, answers: Record<string, string>) {
    try {
      const runtime = await getRuntime()
      // The page sends one text for each question, with a line for each choice: `{ style: 'a\nb'
      // }` becomes `{ style: ['a', 'b'] }`.
      const selected = Object.entries(answers).map(([id, text]) => [id, splitLines(text)])
      await runtime.answerUserQuestion(requestId, Object.fromEntries(selected))
      return { ok: true }
    } catch (error) {
      return { ok: false, reason: messageOf(error) }
    }
  }

  return {
    async connect({ onNotification }: ConnectInfo): Promise<void> {
      listener = onNotification
      await openRuntime()
    },

    async restoreSession(
      { sessionId, onNotification }: ConnectInfo,
      { skipHistoryReplay = false }: RestoreOptions = {},
    ): Promise<RestoreOutcome> {
      // Before the past is told.
      listener = onNotification
      try {
        const runtime = await openRuntime()
        // Checked before restoring, so a history that isn't on this machine leads to a new, empty
        // session and not to an error.
        if (!hasLocalSession(sessionsDir, sessionId)) return await makeSession(sessionId)
        await runtime.restoreSession(sessionId, sessionKey, !skipHistoryReplay)
        catalog.invalidate()
        // Tells a page that returns in the middle of a turn that the agent is still at work.
        return { isAnswering: turns.isRunning() }
      } catch (error) {
        warn(`本地会话恢复失败：${messageOf(error)}`)
        throw error
      }
    },

    async disconnect(): Promise<void> {
      // Removed before the wait, so that nothing more reaches the page that left, even if closing
      // takes time or fails.
      listener = undefined
      const runtime = await getStartedRuntime()
      await runtime?.closeSession(sessionKey)
    },

    setModel: turns.setModel,

    prompt(input, options: PromptOptions = {}) {
      // Set anew for each message; otherwise a turn that reports no reason would repeat that of
      // the previous one.
      stopReason = 'end_turn'
      return turns
        .prompt(input, options, () => stopReason)
        .catch((error: unknown) => {
          // A page that was loaded meanwhile doesn't hear of this failure.
          tell({ update: { sessionUpdate: AGENT_LOST } })
          throw error
        })
    },

    // A failed stop is returned as a result and not thrown, after it has been reported and the
    // user warned.
    async cancel() {
      const report = (fields: object) =>
        reportBusiness({ name: 'zuv_interrupt', task_type: 'local', ...fields })
      try {
        await turns.stop()
        report({ status: 'success' })
        return { ok: true }
      } catch (error) {
        report({ status: 'fail', error_msg: messageOf(error) })
        warn(`本地会话中断失败：${messageOf(error)}`)
        return { ok: false, error: messageOf(error) }
      }
    },

    answerQuestion: (toolCallId, answers) => answer(toolCallId, answers),
    // Cancelling is an answer without entries, so the agent is released and doesn't wait on.
    cancelQuestion: (toolCallId) => answer(toolCallId, {}),

    async answerApproval({ requestId, decision }) {
      try {
        const runtime = await getRuntime()
        await runtime.answerApproval(requestId, decision === 'allow')
        return { ok: true }
      } catch (error) {
        return { ok: false, error: messageOf(error) }
      }
    },

    async readAttachment(attachmentId) {
      try {
        const runtime = await getRuntime()
        return { ok: true, ...(await runtime.readAttachment(sessionKey, attachmentId)) }
      } catch (error) {
        return { ok: false, error: messageOf(error) }
      }
    },

    hear(item) {
      for (const notification of adapt(item)) {
        const { sessionUpdate, stopReason: reason } = notification.update
        // Recorded before the check below, so `prompt` can still learn the reason when the page
        // isn't told of the end.
        if (sessionUpdate === '__spindrel_session_end_turn') stopReason = String(reason)
        // A page that stopped a turn has ended it, and may have begun the next.
        if (!turns.isStopping()) tell(notification)
      }
    },
    hearContextPressure: (value) => contextPressureUsage(value).forEach(tell),

    hearAsked(interaction) {
      // With a page attached the request is only shown; the answer comes later through
      // `answerQuestion`, `cancelQuestion` or `answerApproval`.
      if (listener) return tell({ update: interactionUpdate(interaction) })
      // Nobody could answer, and what nobody allowed must not be done.
      const { requestId } = interaction.request
      // The hook returns nothing to wait for, so a failure ends in a warning. Questions get an
      // empty answer, while approvals and plan reviews are both refused.
      void getRuntime()
        .then((runtime) =>
          interaction.kind === 'userQuestion'
            ? runtime.answerUserQuestion(requestId, {})
            : runtime.answerApproval(requestId, false),
        )
        .catch((error: unknown) => warn(`自动应答审批失败：${messageOf(error)}`))
    },
    hearWithdrawn({ kind, request: { requestId } }) {
      // Needs no check for a listener: without one `tell` does nothing, and there is no card to
      // take away.
      tell({ update: { sessionUpdate: '_spindrel-ext/interaction_cancelled', requestId, kind } })
    },
  }
}

export type LocalSession = ReturnType<typeof createLocalSession>
