/*
 * Fits the general turn machinery to one canvas. An adapter turns starting, prompting and
 * cancelling into calls on the canvas's session, while hooks add the error handling, the
 * diagnostics and the usage events. Messages enter through `sendMessage`, which marks the canvas
 * as chatted before it hands them to `send`.
 */
import { useTurnErrorHandling } from '../../../shared/errors/turn'
import { reportCanvasExpertChatLog } from '../../conversation/diagnostics/chatLog'
import { turnErrorDeps, turnErrors } from '../../conversation/turnErrors'
import { createTurns } from '../../conversation/workspace/turns/createTurns'
import { promptInput } from '../../conversation/workspace/turns/promptInput'
import type { AgentSession } from '../../conversation/workspace/turns/turnParts'
import type { TurnRuns } from '../../conversation/workspace/turns/turnRuns'
import { forgetWorkspaceImages } from '../../markdown/images/imageLoadCache'
import { reportBusiness } from '../../reporting/bizTracker'
import { markCanvasChatted } from './chattedFlag'
import type { SessionStart } from './startSession'
import { createTurnReport } from './turnReport'
import type { CanvasChatState, ComposedMessage } from './types'

/** The turns of the conversation beside a canvas. */
export function createTurnsOfCanvas(
  state: CanvasChatState,
  { runs, start }: { runs: TurnRuns; start: SessionStart },
) {
  const { canvasId, session, store, isPreparing } = state
  const taskType = () => state.sessionTaskType.value

  const agent: AgentSession = {
    async start() {
      // `ensureSession` answers falsy on failure and leaves the text in `initError`, so the throw
      // is what makes a failed start a rejection.
      if (!(await start.ensureSession())) throw new Error(start.initError.value)
    },
    async prompt(text, message) {
      const input = promptInput(text, message)
      // `sandboxPrompt` hands errors to a callback, so the last one is kept here and thrown once
      // the call has resolved. Without that, a failed prompt would look like a normal end.
      let failure: unknown
      const end = await session.sandboxPrompt(
        text,
        { onMessage: start.onFrame, onError: (error) => (failure = error) },
        typeof input === 'string' ? [] : input,
        { expertSlug: message?.expertSlug },
      )
      if (failure) throw failure
      return end
    },
    // Without a held session this resolves to false and asks the sandbox nothing.
    cancel: async () => session.isHeld() && session.sandboxCancel(),
    restore: start.catchUp,
  }

  // `send` is held back from the result, so callers can't skip the marking in `sendMessage`.
  const { send, ...turns } = createTurns({
    ...state,
    taskType,
    runs,
    session: agent,
    key: session.getSessionKey,
    hostKey: session.hostKey,
    ...useTurnErrorHandling(turnErrorDeps, turnErrors, {
      ...store,
      // These stand after `...store` on purpose: a getter replaces the store's own `turns`.
      turns: () => store.turns,
      getCurrentTurn: () => store.currentTurn.value,
      getTaskType: taskType,
      onSessionExpired: () => void (start.showSessionExpiredBanner.value = true),
    }),
    onAbort(_, isOpen) {
      if (isOpen) reportBusiness({ name: 'canvas_abort', canvas_id: String(canvasId) })
    },
    onPrompt(turn, isFirst) {
      const { content, files, images } = turn.userMessage
      // The agent may draw each of them anew.
      forgetWorkspaceImages(session.getSessionKey())
      void reportCanvasExpertChatLog({
        conversationId: session.getSdkSessionId(),
        agentId: turn.expertId,
        content,
        model: state.modelId() || 'auto',
        isFirst,
        files,
        images,
      })
      return createTurnReport(state, turn, isFirst)
    },
  })

  return {
    ...turns,
    /** Resolves when the agent has answered; what went wrong is shown. */
    async sendMessage({ finalPrompt, ...message }: ComposedMessage): Promise<void> {
      markCanvasChatted(canvasId)
      state.canvasHasSession.value = true
      // Not awaited yet, so that the composer is released as soon as the send is under way.
      // Awaiting it here would keep the composer locked for the whole answer.
      const answered = send(finalPrompt, message)
      isPreparing.value = false
      await answered.catch(() => {})
    },
  }
}

export type TurnsOfCanvas = ReturnType<typeof createTurnsOfCanvas>
