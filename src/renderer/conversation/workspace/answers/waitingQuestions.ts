import type { AskUserBlockRecord, ChatTurn, TurnBlock, TurnStatus } from '../../chatTurn'

const isWaiting = (block: TurnBlock): block is AskUserBlockRecord =>
  block.type === 'ask_user' && block.status === 'waiting'

/** The question that the user is asked now. */
export function findWaitingQuestion(turns: ChatTurn[]): AskUserBlockRecord | undefined {
  const waiting = turns.filter(({ status }) => status === 'waiting_user')
  return waiting.map(({ blocks }) => blocks.find(isWaiting)).find(Boolean)
}

/** Nobody will answer any more. */
export function settleWaitingQuestions(turns: ChatTurn[], status: TurnStatus): void {
  for (const turn of turns) {
    if (turn.status !== 'waiting_user') continue
    for (const question of turn.blocks.filter(isWaiting)) question.status = 'skipped'
    turn.status = status
  }
}
