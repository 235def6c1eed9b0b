import { computed, ref } from 'vue'
import type { CardSource } from '../../canvasData/chat/types'
import { releaseWithAll } from '../../conversation/sessions/workspaces'
import { findWaitingQuestion } from '../../conversation/store/questions/waitingQuestions'
import { confirmNewStart } from '../../conversation/workspace/sandbox/confirmNewStart'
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
import { createInputSender } from './sendInput'
import { createSessionStart } from './startSession'
import { createTaskTypeChoice } from './taskTypeChoice'
import { createTurnsOfCanvas } from './turnsOfCanvas'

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
    runs,
    onStarted: () => void (state.confirmedExpert.value && experts.ensureExpertPluginInstalled()),
    onFailed: () =>
      void (state.confirmedExpert.value && (experts.expertReadyStatus.value = 'failed')),
  })
  const { sendMessage, abort, ...answers } = createTurnsOfCanvas(state, { runs, start })
  const sender = createInputSender(state, start, sendMessage)
  const isLocked = () => start.isSessionInitializing.value || isPreparing.value
  const materials = createStageMaterials(state, isLocked)
  const models = createCanvasModels(state)

  let isDisposed = false

  async function handleAbort(): Promise<void> {
    sender.giveUp()
    await abort().catch((error: Error) =>
      showToast(error.message || t('canvas.chat.stopFailed'), 'error'),
    )
  }

  /** Also while the agent answers, whom nobody will hear any more. */
  async function handleRebuildSandbox(): Promise<void> {
    if (!(await confirmNewStart(store.turns, 'canvas.chat.rebuild')) || isDisposed) return
    void handleAbort()
    await start.rebuild()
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

  const stopReleasing = releaseWithAll(() => {
    void handleAbort()
    void start.end()
  })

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
    handleRebuildSandbox,
    ...answers,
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
      void start.stop()
      runs.stop()
      stopReleasing()
      for (const stop of [experts.stopWarming, materials.stopWatching, models.stopFollowing]) stop()
    },
  }
}

export type CanvasChatWorkspace = ReturnType<typeof useCanvasChatWorkspace>
