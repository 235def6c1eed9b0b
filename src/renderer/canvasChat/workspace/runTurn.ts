/*
 * Takes a composed message through its turn: it closes the turn before, opens a new one, prompts
 * the agent and settles how the turn ends. Each prompt belongs to a run, and its answer races
 * against the user's stop and the guards that watch it. An answer to the agent's question takes
 * the same path, but opens no turn of its own. The frames of the answer go to the handler that the
 * caller passes in.
 */
import { useTurnErrorHandling } from '../../../shared/errors/turn/turnErrorHandling'
import { reportCanvasExpertChatLog } from '../../conversation/diagnostics/chatLog'
import { settleWaitingQuestions } from '../../conversation/store/questions/waitingQuestions'
import { turnErrorDeps, turnErrors } from '../../conversation/turnErrors'
import { createOfflineTurnGuard } from '../../conversation/workspace/offlineTurnGuard'
import { createEndlessAnswerGuard } from '../../conversation/workspace/turns/endlessAnswerGuard'
import type { TurnRun, TurnRuns } from '../../conversation/workspace/turns/turnRuns'
import type { SessionNotification } from '../../../shared/session'
import { forgetWorkspaceImages } from '../../markdown/images/imageLoadCache'
import { markCanvasChatted } from './chattedFlag'
import { createTurnReport } from './turnReport'
import type { CanvasChatState, CanvasMessage } from './types'

interface RunParts {
  runs: TurnRuns
  onFrame(frame: SessionNotification): void
  onSessionExpired(): void
}

/** Brings messages to the canvas's agent, and ends their turns. */
export function createTurnRunner(
  state: CanvasChatState,
  { runs, onFrame, onSessionExpired }: RunParts,
) {
  const { canvasId, session, store, sessionTaskType } = state
  const isLocal = () => sessionTaskType.value === 'local'
  const { handlePromptCatch, finalizeTurnOnEnd } = useTurnErrorHandling(turnErrorDeps, turnErrors, {
    turns: () => store.turns,
    getCurrentTurn: () => store.currentTurn.value,
    endTurn: store.endTurn,
    errorTurn: store.errorTurn,
    getLastEndTurnError: store.getLastEndTurnError,
    getTaskType: () => sessionTaskType.value,
    onSessionExpired,
  })

  // A failed cancel is swallowed, because the guards call this without waiting for it.
  const cancelAgent = () => void session.sandboxCancel().catch(() => {})

  // Made anew for each prompt. The offline guard is added for local sessions only, and may fail
  // only while a turn is open.
  function guards() {
    const endless = createEndlessAnswerGuard(() => store.currentTurn.value, cancelAgent)
    if (!isLocal()) return [endless]
    const shouldFail = () => store.currentTurn.value !== undefined
    return [endless, createOfflineTurnGuard({ shouldFail, onOfflineAbort: cancelAgent })]
  }

  /** Runs until the agent has answered, the user stops it, or something fails. Never rejects. */
  async function drive(
    run: TurnRun,
    text: string,
    blocks: CanvasMessage['imageBlocks'],
    expertSlug?: string,
  ): Promise<string> {
    const watching = guards()
    state.isPromptSent.value = true
    let failure: unknown
    const prompted = session.sandboxPrompt(
      text,
      { onMessage: onFrame, onError: (error) => (failure = error) },
      blocks,
      { expertSlug },
    )
    // The first to settle decides. A rejection is noted as the failure and becomes the stop reason
    // 'error', so the callers need no catch for the race.
    const ways = [prompted, run.stopped, ...watching.map((guard) => guard.failure)]
    const end = await Promise.race(ways).catch((error: unknown) => {
      failure = error
      return { stopReason: 'error' }
    })
    // Comes before the returns, so that no guard goes on watching after a stop.
    watching.forEach((guard) => guard.stop())
    // A stopped run is left alone here, neither finished nor given an error, even if a failure was
    // noted meanwhile.
    if (run.isStopped || !end) return 'cancelled'
    runs.finish(run)
    // An error reported through onError counts even when the prompt itself resolves, so the
    // failure is looked at before the stop reason.
    if (failure) handlePromptCatch(failure)
    else finalizeTurnOnEnd(end.stopReason)
    return end.stopReason
  }

  async function sendMessage(message: CanvasMessage, expertSlug?: string): Promise<void> {
    const { text, finalPrompt, imageBlocks = [], images, files, expert } = message
    // Has to be read before startTurn adds the new turn; afterwards the list would never be empty.
    const isFirst = store.turns.length === 0
    markCanvasChatted(canvasId)
    state.canvasHasSession.value = true
    // Whoever asks something else has no answer to give.
    settleWaitingQuestions(store.turns, 'completed')
    // Closes whatever turn is still open, so that the frames to come belong to the new one.
    store.endTurn('end_turn')
    const turn = store.startTurn(text, expert?.name, images, files, {
      cardSource: message.cardSource,
      cardStage: message.cardStage,
      sourceImages: message.sourceImages,
      canvasContext: message.canvasContext,
      expertId: expert?.id,
      expertAvatar: expert?.avatar,
      expertRole: expert?.desc,
    })
    const run = runs.begin()
    state.isPreparing.value = false
    // The agent may draw each of them anew.
    forgetWorkspaceImages(session.getSessionKey())
    if (expert)
      void reportCanvasExpertChatLog({
        conversationId: session.getSdkSessionId(),
        agentId: expert.id,
        content: text,
        model: state.modelId() || 'auto',
        isFirst,
        files,
        images,
      })
    const report = createTurnReport(state, turn, isFirst)
    const blocks = [...imageBlocks, { type: 'text' as const, text: finalPrompt }]
    // Two pictures make three blocks, with the text last; without pictures the list is empty and
    // the text goes alone. The report is given whatever drive returns, 'cancelled' included.
    report(await drive(run, finalPrompt, imageBlocks.length > 0 ? blocks : [], expertSlug))
  }

  return {
    sendMessage,
    /** Goes on with the turn that asked. */
    async sendAnswer(text: string): Promise<void> {
      // Gets a run of its own, but no report and no expert slug.
      await drive(runs.begin(), text, [])
    },
  }
}

export type TurnRunner = ReturnType<typeof createTurnRunner>
