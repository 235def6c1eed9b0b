import { reactive, ref, shallowRef } from 'vue'
import type { Ref, ShallowRef } from 'vue'
import type { ReportedFailure } from '../../../shared/errors/turn'
import type { ChatTurn, TurnUsage } from '../chatTurn'

export interface ConversationState {
  /** Oldest first. Turns and blocks are changed in place, and the view follows. */
  turns: ChatTurn[]
  /** The turn that receives what the agent sends; none between turns. */
  currentTurn: ShallowRef<ChatTurn | undefined>
  usage: Ref<TurnUsage | undefined>
  /** Why the session failed, until the turn that it failed in has ended. */
  lastEndTurnErrorMeta: Ref<ReportedFailure | undefined>
}

export const createState = (): ConversationState => ({
  turns: reactive([]),
  currentTurn: shallowRef(),
  usage: ref(),
  lastEndTurnErrorMeta: ref(),
})
