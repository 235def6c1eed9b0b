import { ref } from 'vue'
import { bindRuntime } from '../../canvasData/canvasRequests'
import type { InitSessionResult } from '../../../shared/hostServices'
import type { SessionNotification } from '../../../shared/session'
import type { TaskType } from '../../../shared/taskType'
import type { ChatTurn } from '../../conversation/chatTurn'
import { showLastFailure } from '../../conversation/diagnostics/showLastFailure'
import { createHistoryTail } from '../../conversation/workspace/session/historyTail'
import { keepIds } from '../../conversation/workspace/session/keepIds'
import { createFrameTaker } from '../../conversation/workspace/session/takeFrame'
import { untilConnected } from '../../conversation/workspace/session/untilConnected'
import type { TurnRuns } from '../../conversation/workspace/turns/turnRuns'
import { t } from '../../i18n'
import { useToolbarStore } from '../../models/useToolbarStore'
import { showToast } from '../../ui/feedback'
import { collectExpertBindings } from '../experts/expertRecords'
import { buildCanvasFullSystemPrompt } from '../prompt/systemPrompt'
import { findConversation } from './findConversation'
import type { CanvasChatState } from './types'

interface StartParts {
  /** Where the user wants it to run, as long as nothing has settled that. */
  taskTypeOverride(): TaskType | undefined
  runs: TurnRuns
  onStarted(): void
  onFailed(): void
}

const SUPERSEDED = 'session_superseded'

/** The host gave the one cloud session to another canvas; this one starts again when it is shown or used. */
const isSuperseded = (error: unknown) =>
  (error as { code?: string } | undefined)?.code === SUPERSEDED

/** Opens a canvas's agent session: the one that is bound to it, or the first. */
export function createSessionStart(state: CanvasChatState, parts: StartParts) {
  const { canvasId, session, store, sessionTaskType, isPrompting } = state
  const { runs } = parts
  const isSessionInitializing = ref(false)
  const isRestoring = ref(false)
  const isRestorePathState = ref(false)
  const initError = ref('')
  const showSessionExpiredBanner = ref(false)
  /** The backend has told where the canvas's agent runs. */
  const isPlaceKnown = ref(false)
  const tail = createHistoryTail(store, isPrompting)
  let starting: Promise<boolean> | undefined
  let isStarted = false
  let isOver = false

  const onFrame = createFrameTaker({
    ...state,
    tail,
    hasSent: runs.hasSent,
    noteReceived: runs.noteReceived,
    onLost: catchUp,
  })

  const params = () => {
    const model = state.modelId()
    return {
      systemPrompt: buildCanvasFullSystemPrompt(),
      expertList: collectExpertBindings(state),
      taskType: sessionTaskType.value,
      ...(model && { model }),
    }
  }

  function noteOpened(result: InitSessionResult): void {
    // The host could not read where the conversation is, and opened an empty one.
    if (!result.shouldRestore) throw new Error(t('canvas.chat.initFailed'))
    if (result.historyLost) showToast(t('chat.page.historyLostNotice'), 'warning')
    if (!runs.hasSent()) isPrompting.value = state.isPromptSent.value = Boolean(result.isAnswering)
  }

  async function restore(): Promise<void> {
    isRestorePathState.value = true
    let replaced: ChatTurn[] | undefined
    const onPast = (frame: SessionNotification): void => {
      // The past comes whole and at once; until then its turns stay in sight.
      if (!replaced) {
        replaced = [...store.turns]
        if (!store.currentTurn.value) store.reset()
      }
      onFrame(frame)
    }
    await session.sandboxRestore(params(), onPast, noteOpened).finally(() => (replaced ??= []))
    keepIds(replaced!, store.turns)
    showLastFailure(session.getSessionKey(), sessionTaskType.value, store)
    void store.refreshAllTurnImageUrls()
    tail.watch()
  }

  /** Answers whether there is a conversation to go on with. */
  async function findPlace(): Promise<boolean> {
    const hasPast = await findConversation(state, parts.taskTypeOverride())
    isPlaceKnown.value = true
    isRestoring.value = isSessionInitializing.value && hasPast
    const models = useToolbarStore().loadModels(sessionTaskType.value)
    // A local session is opened with its model.
    if (sessionTaskType.value === 'local') await models
    // Whoever has left the canvas must not take the cloud session from the next one.
    if (isOver) throw Object.assign(new Error(), { code: SUPERSEDED })
    return hasPast
  }

  async function start(mayConnect: boolean): Promise<void> {
    if (await findPlace()) await restore()
    else if (mayConnect) await session.sandboxConnect(params())
  }

  async function run(
    work: () => Promise<void>,
    fallback: string,
    isQuiet = false,
  ): Promise<boolean> {
    isSessionInitializing.value = !isQuiet
    initError.value = ''
    try {
      await work()
      isStarted = true
      parts.onStarted()
      return true
    } catch (error) {
      console.warn('[useCanvasChatWorkspace] start failed:', error)
      isStarted = false
      if (!isSuperseded(error) && !isQuiet)
        initError.value = (error as Error).message || t(fallback)
      parts.onFailed()
      void useToolbarStore().loadModels(sessionTaskType.value)
      return false
    } finally {
      isSessionInitializing.value = isRestoring.value = false
      starting = undefined
    }
  }

  /** Everybody who asks meanwhile gets the same start. Answers whether there is a session to go on with. */
  function initSession(force = false, { connect = true, isQuiet = false } = {}): Promise<boolean> {
    if (starting) return starting
    if (isOver || (isStarted && !force)) return Promise.resolve(!isOver)
    return (starting = run(() => start(connect), 'canvas.chat.initFailed', isQuiet))
  }

  /** Its turns stay on the screen, and its user may go on, while the rest of an answer is fetched. */
  function catchUp(): void {
    isStarted = false
    void untilConnected(async () => {
      // Another canvas may have the session by now, and this one is restored when it is shown.
      const isWanted = !isOver && !isStarted && session.isHeld()
      return !isWanted || initSession(true, { isQuiet: true })
    })
  }

  /** Lets the agent go until somebody needs it again. */
  async function end(): Promise<void> {
    isStarted = false
    await session.sandboxDisconnect()
    if (!starting) return
    // What was under way has opened the session once more.
    await starting
    isStarted = false
    await session.sandboxDisconnect()
  }

  async function rebuild(): Promise<void> {
    if (!isPlaceKnown.value) await findPlace()
    showSessionExpiredBanner.value = isRestoring.value = false
    store.reset()
    await session.sandboxDisconnect()
    if (sessionTaskType.value === 'local') await window.api.sandbox.removeSession(session.hostKey())
    else {
      const nothing = { runtime_id: '', sandbox_id: '', corvale_session_id: '' }
      await bindRuntime(canvasId, nothing).catch(() => {})
    }
    // Whoever has left the canvas needs no session any more.
    if (!isOver) await session.sandboxConnect(params())
  }

  return {
    isSessionInitializing,
    isRestoring,
    isRestorePathState,
    isPlaceKnown,
    initError,
    showSessionExpiredBanner,
    onFrame,
    initSession,
    catchUp,
    /** Before a message: a session that is another canvas's by now is taken back. */
    async ensureSession(): Promise<boolean> {
      if (starting) await starting
      // The next answer tells whether it still is.
      showSessionExpiredBanner.value = false
      if (isStarted && session.isHeld() && !state.isSwitchPending.value) return true
      state.isSwitchPending.value = false
      return initSession(true)
    },
    handleInitRetry: () => initSession(true),
    /** Begins anew, without a past. */
    async rebuild(): Promise<boolean> {
      await starting
      return (starting ??= run(rebuild, 'canvas.chat.rebuildFailed'))
    },
    end,
    /** For good. Resolves when nothing is under way any more. */
    async stop(): Promise<void> {
      isOver = true
      tail.stop()
      await end()
    },
  }
}

export type SessionStart = ReturnType<typeof createSessionStart>
