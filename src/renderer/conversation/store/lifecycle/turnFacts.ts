import type { ChatTurn, TurnBlock } from '../../chatTurn'
import { blocksOf } from '../blocks'

const SUBSTANTIAL = (type: TurnBlock['type']) => type !== 'text' && type !== 'thinking'
const VISIBLE = new Set<TurnBlock['type']>(['tool_call', 'plan', 'ask_user', 'error'])

const hasContent = ({ content }: { content: string }) => content !== ''

/** What a turn holds, for the judgement of how it ended. */
export const turnFacts = (turn: ChatTurn) => ({
  text: blocksOf(turn, 'text')
    .map(({ content }) => content)
    .join('\n')
    .trim(),
  hasSubstantialContent: turn.blocks.some(({ type }) => SUBSTANTIAL(type)),
  hasVisibleContent:
    turn.blocks.some(({ type }) => VISIBLE.has(type)) || blocksOf(turn, 'text').some(hasContent),
  hasThoughts: blocksOf(turn, 'thinking').some(hasContent),
})

export type TurnFacts = ReturnType<typeof turnFacts>
