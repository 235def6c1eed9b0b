import { toRaw } from 'vue'
import type { AskUserBlockRecord, ChatTurn, TurnBlock, TurnStatus } from '../../chatTurn'
import { blocksOf } from '../blocks'

const isWaiting = ({ status }: AskUserBlockRecord) => status === 'waiting'

const isWaitingQuestion = (block: TurnBlock): block is AskUserBlockRecord =>
  block.type === 'ask_user' && isWaiting(block)

const waitingTurns = (turns: ChatTurn[]) => turns.filter(({ status }) => status === 'waiting_user')

/** The question that the user is asked now. */
export function findWaitingQuestion(turns: ChatTurn[]): AskUserBlockRecord | undefined {
  const questions = waitingTurns(turns).map(({ blocks }) => blocks.find(isWaitingQuestion))
  return questions.find(Boolean)
}

/** The same, unless the agent has not yet said what it asks. */
export const askedIn = (block: AskUserBlockRecord | undefined): AskUserBlockRecord | undefined =>
  block?.schema?.questions.length || block?.commands?.length ? block : undefined

export function skipWaitingQuestions(turn: ChatTurn): void {
  for (const question of blocksOf(turn, 'ask_user', isWaiting)) question.status = 'skipped'
}

/** Nobody will answer any more. */
export function settleWaitingQuestions(turns: ChatTurn[], status: TurnStatus): void {
  // Every end of a long past comes by here, and hardly one finds a question.
  if (waitingTurns(toRaw(turns)).length === 0) return
  for (const turn of waitingTurns(turns)) {
    skipWaitingQuestions(turn)
    turn.status = status
  }
}
