import { computed } from 'vue'
import type { SessionNotification } from '../../../shared/session'
import { readFrame } from './frame'
import { restartIds } from './ids'
import { createChunkIntake } from './intake/addChunk'
import { createNotificationProcessor } from './intake/processNotification'
import { createRequestOwners } from './intake/requestOwners'
import { createSeenFrames } from './intake/seenFrames'
import { createShownMessages } from './intake/shownMessages'
import { createUserMessages } from './intake/userMessages'
import { createLateUpdates } from './lifecycle/lateUpdates'
import { createTurnLifecycle } from './lifecycle/turnLifecycle'
import type { MessageStoreOptions } from './options'
import { createProseHandlers } from './prose/proseHandlers'
import { createState } from './state'
import { createUsageHandler } from './usage'

/** The model of one conversation: folds what the host tells of its session into turns and blocks. */
export function useMessageStore(options: MessageStoreOptions = {}) {
  const state = createState()
  const { turns, currentTurn, usage } = state
  const lastError: { value?: string } = {}

  const requests = createRequestOwners()
  const seenFrames = createSeenFrames()
  const shown = createShownMessages(state, requests)
  const prose = createProseHandlers(requests, () => {})

  const lifecycle = createTurnLifecycle(state, options, {
    started() {
      late.keepClosed()
      lastError.value = undefined
    },
    ending() {
      prose.showHeldText()
      lastError.value = undefined
    },
    collectArtifacts: () => {},
  })
  const late = createLateUpdates(state, lifecycle.endTurn)

  const addChunk = createChunkIntake(state, {
    handlers: {
      agent_message_chunk: prose.handleAgentMessageChunk,
      agent_thought_chunk: prose.handleThoughtChunk,
    },
    prose,
    requests,
    seenFrames,
    acceptLate: late.acceptLate,
  })

  function reset(): void {
    turns.length = 0
    currentTurn.value = undefined
    usage.value = undefined
    lastError.value = undefined
    seenFrames.forget()
    requests.forgetOwners()
    shown.forget()
    prose.forgetHeldText()
    restartIds()
  }

  const processNotification = createNotificationProcessor(state, {
    lifecycle,
    shown,
    lastError,
    takeUserMessage: createUserMessages(state, lifecycle, shown),
    addChunk,
    handleUsageUpdate: createUsageHandler(state),
    reset,
  })

  return {
    ...state,
    /** Some turn waits for the user's answer. */
    hasWaitingAskUser: computed(() => turns.some(({ status }) => status === 'waiting_user')),
    ...lifecycle,
    processNotification,
    /** Whether a live update belongs to another turn than the running one, or to a finished one. */
    isStaleLiveChunk(notification: SessionNotification): boolean {
      const frame = readFrame(notification)
      const owner = frame && !frame.isHistory && requests.ownerOf(frame.requestId)
      if (!owner) return false
      return currentTurn.value ? owner !== currentTurn.value : owner.status !== 'streaming'
    },
    /** Why the session failed last, for the end of the turn. */
    getLastEndTurnError: () => lastError.value,
    reset,
  }
}

export type MessageStore = ReturnType<typeof useMessageStore>
