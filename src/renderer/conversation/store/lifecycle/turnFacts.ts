/*
 * Sums up the blocks of a turn as its joined text and three flags, from which the end of the turn
 * picks a status and a failure.
 */
import type { ChatTurn, TurnBlock } from '../../chatTurn'
import { blocksOf } from '../blocks'

const VISIBLE = new Set<TurnBlock['type']>(['tool_call', 'plan', 'ask_user', 'error'])

/**
 * A notice is neither substantial nor visible, so a turn with nothing else still counts as empty.
 */
const isSubstantial = ({ type }: TurnBlock) => !['text', 'thinking', 'notice'].includes(type)
const hasContent = ({ content }: { content: string }) => content !== ''

/** What a turn holds, for the judgement of how it ended. */
export const turnFacts = (turn: ChatTurn) => ({
  text: blocksOf(turn, 'text')
    .map(({ content }) => content)
    .join('\n')
    .trim(),
  hasSubstantialContent: turn.blocks.some(isSubstantial),
  hasVisibleContent:
    turn.blocks.some(({ type }) => VISIBLE.has(type)) || blocksOf(turn, 'text').some(hasContent),
  hasThoughts: blocksOf(turn, 'thinking').some(hasContent),
})

export type TurnFacts = ReturnType<typeof turnFacts>
