/*
 * Turns the agent's requests for consent into blocks of the current turn and keeps their status up
 * to date. A request is known by its `requestId`: asking again, withdrawing and answering all find
 * the same block through it. The blocks live in the turns, while a second list of the same records
 * tells whether one still waits.
 */
import { computed, shallowReactive } from 'vue'
import { showHidden } from '../../../shared/hiddenCharacters'
import type { ApprovalBlockRecord, ChatTurn } from '../chatTurn'
import { addBlock, blocksOf, findBlock } from './blocks'
import type { Frame } from './frame'
import { genApprovalBlockId } from './ids'
import type { ConversationState } from './state'
import { fieldsOf, textOf } from './wire'

const isWaiting = ({ status }: ApprovalBlockRecord) => status === 'waiting'

/** The agent no longer waits for them. */
export function cancelApprovals(turn: ChatTurn): void {
  for (const approval of blocksOf(turn, 'approval', isWaiting)) approval.status = 'cancelled'
}

/** What the agent wants to do only with the user's consent, and what became of it. */
export function useApprovalStore({ turns }: ConversationState) {
  // Spares `hasWaitingApproval` a walk through all turns.
  const asked = shallowReactive<ApprovalBlockRecord[]>([])
  const find = (requestId: string) =>
    turns
      .map((turn) => findBlock(turn, 'approval', (block) => block.requestId === requestId))
      .find(Boolean)

  function setApprovalStatus(
    requestId: string,
    status: ApprovalBlockRecord['status'],
    error?: string,
  ): void {
    const block = find(requestId)
    // Without an `error` only the status is written.
    if (block) Object.assign(block, { status }, error && { error })
  }

  return {
    setApprovalStatus,
    hasWaitingApproval: computed(() => asked.some(isWaiting)),
    // Emptied in place, because the computed value holds on to this very array; the turns keep
    // their blocks.
    forget: () => void (asked.length = 0),

    handleApprovalRequest(turn: ChatTurn, { update }: Frame): void {
      const request = fieldsOf(update.request)
      const requestId = textOf(request.requestId)
      if (!requestId) return
      // Must come before a block is added, or a repeated request would show twice.
      if (find(requestId)) return setApprovalStatus(requestId, 'waiting')
      const toolCallId = textOf(request.callId, request.toolUseId)
      const approval = addBlock<ApprovalBlockRecord>(turn, {
        id: genApprovalBlockId(),
        type: 'approval',
        toolName: showHidden(textOf(request.toolName) ?? ''),
        // The user must read what will run.
        reason: showHidden(textOf(request.reason, request.description) ?? ''),
        status: 'waiting',
        requestId,
        ...(toolCallId && { toolCallId }),
        createdAt: Date.now(),
      })
      // Takes the observed block that `addBlock` answers; with the plain literal, later status
      // changes would not reach `hasWaitingApproval`.
      asked.push(approval)
    },

    /** The agent takes a request back. */
    handleInteractionCancelled(_turn: ChatTurn, { update }: Frame): void {
      const requestId = textOf(update.requestId)
      if (requestId) setApprovalStatus(requestId, 'cancelled')
    },

    cancelPendingApprovals: () => turns.forEach(cancelApprovals),
  }
}
