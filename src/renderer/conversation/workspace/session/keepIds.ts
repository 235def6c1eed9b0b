import type { ChatTurn } from '../../chatTurn'

/** Turns that are told again keep the names of those that they replace, and so what is drawn of them. */
export function keepIds(replaced: ChatTurn[], turns: ChatTurn[]): void {
  for (const [place, turn] of turns.entries()) {
    const { id, userMessage, blocks } = replaced[place] ?? {}
    if (!id || userMessage?.content !== turn.userMessage.content) continue
    turn.id = id
    for (const [index, block] of turn.blocks.entries())
      if (blocks?.[index]?.type === block.type) block.id = blocks[index].id
  }
}
