/*
 * Builds the driver of one conversation and hands out its state and actions as one object. A
 * shared context of refs and a message store goes to each part: frames from the agent pass through
 * the intake to the dispatch, and the user's messages go out through the turns. Dispatch, intake
 * and session need one another, so some of them are reached through functions that are called only
 * later. The owner has to call dispose at the end, while resetConversation empties the state and
 * keeps the driver usable.
 */
import { computed, ref, shallowRef, toValue } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { ensureSignedUrl } from '../../canvasData/assets/signedUrls'
import { resolveTaskType } from '../../tasks/taskTypes'
import { useTaskStore } from '../../tasks/useTaskStore'
import { useMessageStore } from '../store/useMessageStore'
import { findWaitingQuestion } from '../store/questions/waitingQuestions'
import { createHistoryWriter } from './cache/historyWriter'
import { createTurnFiles } from './files/turnFiles'
import { createSandboxVersions } from './sandbox/sandboxVersions'
import { createTaskSession } from './session/taskSession'
import type { TaskSession } from './session/taskSession'
import { createFrameDispatch } from './session/frameDispatch'
import { createFrameIntake } from './session/frameIntake'
import type { FrameIntake } from './session/frameIntake'
import { createHistoryTail } from './session/historyTail'
import { watchTaskBadge } from './session/taskBadge'
import { createTurnRuns } from './turns/turnRuns'
import { createTurnsOfTask } from './turns/turnsOfTask'
import type { TurnOutcome, WorkspaceContext } from './types'
import { uiModelId } from './uiModelId'

export interface ChatWorkspaceOptions {
  /** The task, which also names its agent session to the host. */
  sessionId: MaybeRefOrGetter<string>
  onTurnEnd?(outcome: TurnOutcome): void
}

/**
 * The task id is read afresh on each call, so when a ref or getter is passed as sessionId, the
 * parts that ask through taskId follow its changes. Its refs are made once here and shared by
 * reference, so replacing one instead of setting its value would cut the parts off from each
 * other.
 */
function createContext({
  sessionId,
  onTurnEnd = () => {},
}: ChatWorkspaceOptions): WorkspaceContext {
  const tasks = useTaskStore()
  const taskId = () => toValue(sessionId)
  // Looked up on each call, so a task that enters the store or changes there later is seen.
  const taskType = () => resolveTaskType(tasks.getById(taskId()))
  const store = useMessageStore({
    getSessionKey: taskId,
    getTaskType: taskType,
    ensureSignedUrl,
    getErrorReportContext: () => ({ scene: 'chat', session_id: taskId() }),
  })
  return {
    taskId,
    taskType,
    uiModelId: () => uiModelId(taskType()),
    store,
    onTurnEnd,
    isPrompting: ref(false),
    isPromptSent: ref(false),
    sendError: ref(''),
    isInitializing: ref(false),
    isInitialized: ref(false),
    isBehind: ref(false),
    standIns: shallowRef(),
  }
}

/** Drives the conversation of one task, also while the user looks at another. */
export function useChatWorkspace(options: ChatWorkspaceOptions) {
  const workspace = createContext(options)
  const { store, taskId, isPrompting, isPromptSent } = workspace
  const { sendError, isInitializing, isInitialized } = workspace

  const shownTurns = computed(() => workspace.standIns.value ?? store.turns)

  const writer = createHistoryWriter(workspace)
  const { saveLater, flushHistoryCache, loadHistoryCache } = writer
  const files = createTurnFiles(workspace, {
    saveTurns: flushHistoryCache,
    // frames is declared further down. The arrow function puts off reading it until it exists;
    // reading it directly here would throw a ReferenceError.
    sessionId: () => frames.sessionId(),
  })
  const runs = createTurnRuns(workspace)
  const tail = createHistoryTail(store, isPrompting)
  const dispatch = createFrameDispatch(workspace, {
    sessionId: () => frames.sessionId(),
    tail,
    hasSent: runs.hasSent,
    noteReceived: runs.noteReceived,
    // Closes the circle: the session needs the frames, the frames need this dispatch, and the
    // dispatch calls the session. It works as long as nothing calls catchUp before the session
    // below is made.
    catchUp: () => session.noteBehind(),
    saveLater,
  })
  const frames: FrameIntake = createFrameIntake(dispatch)
  const session: TaskSession = createTaskSession(workspace, { frames, tail, runs })
  const stopBadge = watchTaskBadge(workspace)

  // The tail and the listening stop before the host is told, and they stop synchronously, even for
  // a caller that doesn't await. A failed disconnect is swallowed, so that neither a reset nor a
  // disposal fails because of it.
  async function disconnect(): Promise<void> {
    tail.stop()
    frames.unlisten()
    await window.api?.sandbox.disconnect(taskId()).catch(() => {})
  }

  // Named entries and spreads are mixed, and a later one replaces an earlier one of the same name.
  // A method added to the turns or the sandbox versions can therefore hide an entry above it, or
  // be hidden by one below.
  return {
    turns: store.turns,
    shownTurns,
    currentTurn: store.currentTurn,
    usage: store.usage,
    hasWaitingAskUser: store.hasWaitingAskUser,
    isPrompting,
    isInitializing,
    isInitialized,
    isBehind: workspace.isBehind,
    isPromptSent,
    sendError,
    ...createTurnsOfTask(workspace, { session, runs, files, saveLater }),
    waitForArtifactsReady: files.waitForArtifactsReady,
    ensureSession: session.ensureSession,
    finishReplay: session.finishReplay,
    ...createSandboxVersions(workspace, session),
    loadHistoryCache,
    flushHistoryCache,
    hydrateFromCache: store.hydrate,
    refreshAllTurnImageUrls: store.refreshAllTurnImageUrls,
    answerAskUser: store.answerAskUser,
    skipAskUser: store.skipAskUser,
    withdrawTurn: store.withdrawTurn,
    hydrateErrorEntry: store.hydrateErrorEntry,
    waitingAskUserBlock: computed(() => findWaitingQuestion(shownTurns.value)),
    taskStore: useTaskStore(),

    /** Begins anew under the same task. */
    async resetConversation(): Promise<void> {
      // The runs are stopped before the session and the store are reset, so that the old turn is
      // called off before its state is cleared away.
      runs.stop()
      runs.forget()
      session.resetForRebuild()
      store.reset()
      writer.forget()
      sendError.value = ''
      // Stays true when this method is done: nothing here lowers it again.
      isInitializing.value = true
      await disconnect()
    },

    // Returns before the host has disconnected, since that last step isn't awaited.
    dispose(): void {
      stopBadge()
      writer.close()
      files.close()
      void disconnect()
    },
  }
}

export type ChatWorkspace = ReturnType<typeof useChatWorkspace>
