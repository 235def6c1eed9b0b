/*
 * Builds one conversation out of smaller parts that share a single state. Notifications enter
 * through processNotification, which deals with turns, user messages and artifact broadcasts and
 * has addChunk pass the rest to the handler named after the kind of update. The lifecycle starts
 * and ends turns and calls back into prose and artifacts at fixed points. A reset clears the state
 * and the memory of the parts together, so that the same store can take up another session.
 */
import { computed } from 'vue'
import type { SessionNotification } from '../../../shared/session'
import { collectArtifacts } from '../artifacts'
import { useApprovalStore } from './approvals'
import { readFrame } from './frame'
import { createHistory } from './history/history'
import { restartIds } from './ids'
import { createChunkIntake } from './intake/addChunk'
import { createNotificationProcessor } from './intake/processNotification'
import { createRequestOwners } from './intake/requestOwners'
import { createSeenFrames } from './intake/seenFrames'
import { createShownMessages } from './intake/shownMessages'
import { createLateUpdates } from './lifecycle/lateUpdates'
import { createTurnLifecycle } from './lifecycle/turnLifecycle'
import type { MessageStoreOptions } from './options'
import { handleNotice } from './notices'
import { handleAvailableCommands, handlePlan } from './planAndCommands'
import { createProseHandlers } from './prose/proseHandlers'
import { useAskUserStore } from './questions/useAskUserStore'
import { createSessionArtifacts } from './sessionArtifacts'
import { createState } from './state'
import { createToolCallHandlers } from './tools/toolCalls'
import { createUserMessageIntake } from './userMessages/userMessageIntake'
import { createWidgets } from './widgets/widgets'

/** The model of one conversation: folds what the host tells of its session into turns and blocks. */
export function useMessageStore(options: MessageStoreOptions = {}) {
  // The parts receive this same object, so a change that one of them makes is seen by the others.
  const state = createState()
  const { turns, currentTurn, usage, lastEndTurnErrorMeta } = state

  const requests = createRequestOwners()
  const seenFrames = createSeenFrames()
  const shown = createShownMessages(state, requests)
  const artifacts = createSessionArtifacts(state)
  const widgets = createWidgets(artifacts, options)
  const prose = createProseHandlers(requests, widgets.extractInlineWidgetInvokes)
  const tools = createToolCallHandlers(widgets)
  const questions = useAskUserStore(state)
  const approvals = useApprovalStore(state)

  // These callbacks use late, which is declared only below; that works because they run when a
  // turn starts or ends, not while the store is being built.
  const lifecycle = createTurnLifecycle(state, options, {
    starting() {
      late.keepClosed()
      // Deletions count for one turn only; kept longer, they would remove a file that a later turn
      // writes again.
      artifacts.forget()
    },
    ending: () => prose.showHeldText(),
    collectFiles(turn) {
      // Files are gathered first and the deleted ones removed after that. The other way round, a
      // file that the turn wrote and then deleted would come back from its tool call.
      collectArtifacts(turn)
      artifacts.dropDeleted(turn)
    },
  })
  const late = createLateUpdates(state, lifecycle.endTurn)
  // As a function declaration, reset can be handed over before the line where it stands.
  const history = createHistory(state, options, reset)

  // The keys are the kinds of update as they arrive on the wire, so a new kind needs an entry here
  // to reach a handler of its own.
  const addChunk = createChunkIntake(state, {
    handlers: {
      agent_message_chunk: prose.handleAgentMessageChunk,
      agent_thought_chunk: prose.handleThoughtChunk,
      tool_call: tools.handleToolCall,
      tool_call_update: tools.handleToolCallUpdate,
      plan: handlePlan,
      session_info_update: handleNotice,
      available_commands_update: handleAvailableCommands,
      '_spindrel-ext/question': questions.handleQuestionRequest,
      '_spindrel-ext/approval': approvals.handleApprovalRequest,
      '_spindrel-ext/interaction_cancelled': approvals.handleInteractionCancelled,
    },
    prose,
    requests,
    seenFrames,
    acceptLate: late.acceptLate,
  })

  const processNotification = createNotificationProcessor(state, {
    lifecycle,
    shown,
    takeUserMessage: createUserMessageIntake(
      state,
      lifecycle,
      shown,
      requests,
      history.restoreImages,
    ),
    handleArtifactBroadcast: artifacts.handleArtifactBroadcast,
    addChunk,
    reset,
  })

  function reset(): void {
    // The array is emptied and not replaced, since the parts and the view hold on to this very
    // one.
    turns.length = 0
    for (const value of [currentTurn, usage, lastEndTurnErrorMeta]) value.value = undefined
    // A part that remembers something across frames has to be in this list, or its memory of the
    // old session would affect the next.
    for (const memory of [seenFrames, requests, shown, artifacts, prose, approvals]) memory.forget()
    restartIds()
  }

  return {
    turns,
    currentTurn,
    usage,
    /** Why the session failed last; goes to `endTurn`, so that the turn tells it. */
    getLastEndTurnError: () => lastEndTurnErrorMeta.value,
    /** Some turn waits for the user's answer. */
    hasWaitingAskUser: computed(() => turns.some(({ status }) => status === 'waiting_user')),
    hasWaitingApproval: approvals.hasWaitingApproval,

    processNotification,
    /** Whether a live update belongs to another turn than the running one, or to a finished one. */
    isStaleLiveChunk(notification: SessionNotification): boolean {
      const frame = readFrame(notification)
      // History is never stale, and neither is a frame whose request has no known owner.
      const owner = frame && !frame.isHistory && requests.ownerOf(frame.requestId)
      if (!owner) return false
      // While a turn runs, the owner must be that turn. Between turns an update is stale unless
      // its owner still streams: one for a completed turn gives true.
      return currentTurn.value ? owner !== currentTurn.value : owner.status !== 'streaming'
    },

    ...lifecycle,
    reset,
    hydrate: history.hydrate,
    refreshAllTurnImageUrls: history.refreshAllTurnImageUrls,

    answerAskUser: questions.answerAskUser,
    skipAskUser: questions.skipAskUser,
    setApprovalStatus: approvals.setApprovalStatus,
    cancelPendingApprovals: approvals.cancelPendingApprovals,
    mergeSessionArtifacts: artifacts.mergeSessionArtifacts,
    waitForWidgetWrites: widgets.waitForWidgetWrites,
  }
}

export type MessageStore = ReturnType<typeof useMessageStore>
