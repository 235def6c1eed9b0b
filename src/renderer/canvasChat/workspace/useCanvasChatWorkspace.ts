import { computed, ref } from 'vue'
import type { CardSource } from '../../canvasData/chat/types'
import {
  findWaitingQuestion,
  settleWaitingQuestions,
} from '../../conversation/store/questions/waitingQuestions'
import { createApprovals } from '../../conversation/workspace/answers/answerApproval'
import { createAnswers } from '../../conversation/workspace/answers/answerQuestion'
import { createTurnRuns } from '../../conversation/workspace/turns/turnRuns'
import { t } from '../../i18n'
import { reportBusiness } from '../../reporting/bizTracker'
import { showToast } from '../../ui/feedback'
import { createCanvasExperts } from '../experts/canvasExperts'
import { decodeMaterialNodeId } from '../materials/materialPaths'
import { createCardSaver } from '../materials/saveCard'
import { createStageMaterials } from '../materials/stageMaterials'
import { createCanvasModels } from './canvasModels'
import { createChatState } from './chatState'
import type { CanvasChatOptions } from './chatState'
import { createTurnRepeater } from './repeatTurn'
import { createTurnRunner } from './runTurn'
import { createInputSender } from './sendInput'
import { createSessionStart } from './startSession'
import { createTaskTypeChoice } from './taskTypeChoice'

/** The conversation beside one canvas, as long as its editor lives. */
export function useCanvasChatWorkspace(options: CanvasChatOptions) {
  const state = createChatState(options)
  const { store, session, cardMode, isPrompting, isPreparing } = state
  const canvas_id = String(options.canvasId)

  const runs = createTurnRuns(state)
  const experts = createCanvasExperts(state)
  const taskTypes = createTaskTypeChoice(state)
  const start = createSessionStart(state, {
    taskTypeOverride: taskTypes.override,
    hasSent: runs.hasSent,
    onStarted: () => void (state.confirmedExpert.value && experts.ensureExpertPluginInstalled()),
    onFailed: () =>
      void (state.confirmedExpert.value && (experts.expertReadyStatus.value = 'failed')),
  })
  const runner = createTurnRunner(state, {
    runs,
    onFrame: start.onFrame,
    onSessionExpired: () => void (start.showSessionExpiredBanner.value = true),
  })
  const sender = createInputSender(state, start, runner)
  const isLocked = () => start.isSessionInitializing.value || isPreparing.value
  const materials = createStageMaterials(state, isLocked)
  const models = createCanvasModels(state)

  const side = { store, hostKey: session.hostKey }
  const answers = createAnswers({
    ...side,
    sendText: runner.sendAnswer,
    endUnanswered: () => void (isPrompting.value || store.endTurn('end_turn')),
  })

  /** The turn is over at once, so that the next message can follow. */
  async function handleAbort(): Promise<void> {
    sender.giveUp()
    const isOpen = isPrompting.value || store.currentTurn.value || findWaitingQuestion(store.turns)
    if (!isOpen) return
    reportBusiness({ name: 'canvas_abort', canvas_id })
    // Sent before anything else can be, since it names no turn.
    const cancelled = session.sandboxCancel()
    runs.stop()
    store.endTurn('cancelled')
    settleWaitingQuestions(store.turns, 'cancelled')
    store.cancelPendingApprovals()
    await cancelled.catch((error: Error) =>
      showToast(error.message || t('canvas.chat.stopFailed'), 'error'),
    )
  }

  async function revealFile(path: string): Promise<void> {
    // What lies on the board is no file.
    if (!path.trim() || decodeMaterialNodeId(path)) return
    try {
      const { success, error } = await window.api.showItemInFolder(
        session.getSessionKey(),
        path.trim(),
      )
      if (!success && error) showToast(error, 'error')
    } catch (error) {
      showToast((error as Error).message || t('canvas.chat.openFileFailed'), 'error')
    }
  }

  let isDisposed = false

  return {
    ...state,
    ...start,
    ...experts,
    ...materials,
    ...models,
    ...createTurnRepeater(state, sender, experts.refreshExperts),
    chatVisible: ref(true),
    turns: store.turns,
    usage: store.usage,
    isStreaming: computed(
      () => isPrompting.value || store.currentTurn.value?.status === 'streaming',
    ),
    waitingAskUserBlock: computed(() => findWaitingQuestion(store.turns)),
    activeExpert: computed(() =>
      state.experts.value.find(({ id }) => id === state.activeExpertId.value),
    ),
    connectionState: session.connectionState,
    pickTaskType: taskTypes.pickTaskType,
    handleInputSend: sender.handleInputSend,
    handleSuggestClick: sender.handleSuggestClick,
    handleAbort,
    ...answers,
    handleApproval: createApprovals(side),
    revealFile,
    saveCardToCanvas: createCardSaver(state),

    setCardMode(kind: CardSource): void {
      cardMode.value = kind
      reportBusiness({
        name: kind === 'critique' ? 'canvas_critique' : 'canvas_insight',
        canvas_id,
      })
    },
    clearCardMode: () => void (cardMode.value = ''),

    dispose(): void {
      if (isDisposed) return
      isDisposed = true
      // A start that is under way would open the session once more.
      void start.stop().then(session.sandboxDisconnect)
      runs.stop()
      for (const stop of [experts.stopWarming, materials.stopWatching, models.stopFollowing]) stop()
      void session.sandboxDisconnect()
    },
  }
}

export type CanvasChatWorkspace = ReturnType<typeof useCanvasChatWorkspace>
