/*
 * Assembles the chat of one canvas from parts that share a single state object, and returns them
 * as one flat workspace. A message passes from the input sender to the delivery and from there to
 * the turns. Whenever a session starts or fails, or an answer ends, messages that never reached
 * the agent are looked for, and the latest search is kept in `finding`. `dispose` must be called
 * once the editor closes, as it stops the watchers and the running parts.
 */
import { computed, ref, watch } from 'vue'
import type { CardSource } from '../../canvasData/chat/types'
import { releaseWithAll } from '../../conversation/sessions/workspaces'
import { pathOfFile } from '../../composer/attachments/pastFiles'
import { forgetConversation } from '../../conversation/sessions/forgetConversation'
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
import { createDelivery } from './deliverMessage'
import { createTurnRepeater } from './repeatTurn'
import { followFilesOfCanvas } from './filesOfCanvas'
import { createInputSender } from './sendInput'
import { createUnsentOfCanvas } from './unsentOfCanvas'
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
  // `isDisposed` is declared further down, so the callback may run only after that line; an
  // earlier call would throw a ReferenceError.
  const unsent = createUnsentOfCanvas(state, () => isDisposed)
  /** Also what its agent doesn't have yet. */
  const shownTurns = computed(() => unsent.among(store.turns))
  // The latest search for unsent messages, kept so that a rebuild can wait for it before it
  // forgets them.
  let finding = Promise.resolve()
  let isDisposed = false

  /** They go where they were meant to go. */
  async function findUnsent(isPastKnown: boolean): Promise<void> {
    // Only what this search adds may settle the task type. With two messages known before and
    // three afterwards, `slice(2)` leaves the third, and its task type is chosen; with nothing
    // new, `found` is undefined and the choice stays.
    const known = unsent.left.length
    await unsent.find(isPastKnown)
    const [found] = unsent.left.slice(known)
    if (found) taskTypes.settleTaskType(found.message.taskType)
  }

  const start = createSessionStart(state, {
    taskTypeOverride: taskTypes.override,
    runs,
    // True is passed here because a started session can tell its past; after a failure the search
    // has to do without it.
    onStarted() {
      if (state.confirmedExpert.value) void experts.ensureExpertPluginInstalled()
      finding = findUnsent(true)
      void followFilesOfCanvas(state)
    },
    onFailed() {
      if (state.confirmedExpert.value) experts.expertReadyStatus.value = 'failed'
      finding = findUnsent(false)
    },
  })
  const { sendMessage, abort, ...answers } = createTurnsOfCanvas(state, { runs, start })
  const { settleTaskType } = taskTypes
  const delivery = createDelivery(state, { start, settleTaskType, sendMessage, unsent })
  const sender = createInputSender(state, delivery)
  // A function, so that the materials see the lock as it is when they ask.
  const isLocked = () => start.isSessionInitializing.value || isPreparing.value
  const materials = createStageMaterials(state, isLocked)
  const models = createCanvasModels(state)

  async function handleAbort(): Promise<void> {
    // The delivery is given up before the abort is awaited, so it hears of the stop even if
    // stopping the agent fails. A rejected abort ends in a toast, which is why callers may leave
    // this promise unattended.
    delivery.giveUp()
    await abort().catch((error: Error) =>
      showToast(error.message || t('canvas.chat.stopFailed'), 'error'),
    )
  }

  /** Also while the agent answers, whom nobody will hear any more. */
  async function handleRebuildSandbox(): Promise<void> {
    // The editor may close while the question is open, hence the second look at `isDisposed` after
    // the answer.
    if (!(await confirmNewStart(shownTurns.value, 'canvas.chat.rebuild')) || isDisposed) return
    void handleAbort()
    // When the rebuild doesn't succeed, the unsent messages and the conversation are kept.
    if (!(await start.rebuild())) return
    // `finding` is read only now, so a search begun during the rebuild is waited for too.
    // Forgetting earlier would let that search bring messages back.
    await finding
    unsent.forget()
    forgetConversation(session.getSessionKey())
  }

  async function revealFile(path: string): Promise<void> {
    // What lies on the board is no file.
    if (!path.trim() || decodeMaterialNodeId(path)) return
    const key = session.getSessionKey()
    try {
      const file = await pathOfFile(path.trim(), key)
      const shown = await window.api.showItemInFolder(key, file)
      // Only a cloud canvas gets a second try; elsewhere the first result stands and its error is
      // shown.
      const isElsewhere = !shown.success && state.sessionTaskType.value === 'cloud'
      // What a cloud agent made is fetched first.
      const { success, error } = isElsewhere
        ? await window.api.sandbox.openExternally(file, session.hostKey())
        : shown
      if (!success && error) showToast(error, 'error')
    } catch (error) {
      showToast((error as Error).message || t('canvas.chat.openFileFailed'), 'error')
    }
  }

  // Acts only when `isPrompting` turns false, as the files may have changed by then.
  const stopFollowingTurns = watch(isPrompting, (isBusy) => {
    if (isBusy) return
    void followFilesOfCanvas(state)
    // An agent may take up a message whose reply was lost only after it has told its past.
    if (unsent.left.length > 0) finding = findUnsent(session.connectionState.value === 'connected')
  })
  const stopReleasing = releaseWithAll({
    key: session.getSessionKey(),
    isPrompting,
    turns: store.turns,
    // Aborts the answer and ends the session, but leaves `isDisposed` false and the watchers
    // running, unlike `dispose`.
    release() {
      void handleAbort()
      void start.end()
    },
  })

  return {
    ...state,
    ...start,
    ...experts,
    ...materials,
    ...models,
    ...createTurnRepeater(state, { ...experts, ...delivery, ...sender, unsent }),
    chatVisible: ref(true),
    turns: store.turns,
    shownTurns,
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
      // Set before anything is stopped, so that a rebuild still waiting for its confirmation goes
      // no further and `unsent` learns that the workspace is over. A second call returns above.
      isDisposed = true
      sender.end()
      delivery.giveUp()
      unsent.letGo()
      void start.stop()
      runs.stop()
      stopReleasing()
      stopFollowingTurns()
      for (const stop of [experts.stopWarming, materials.stopWatching, models.stopFollowing]) stop()
    },
  }
}

export type CanvasChatWorkspace = ReturnType<typeof useCanvasChatWorkspace>
