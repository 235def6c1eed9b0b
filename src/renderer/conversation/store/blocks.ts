import { toRaw } from 'vue'
import type { ChatTurn, TurnBlock } from '../chatTurn'

type BlockType = TurnBlock['type']
export type BlockOf<Type extends BlockType> = Extract<TurnBlock, { type: Type }>
type Test<Type extends BlockType> = (block: BlockOf<Type>) => boolean

/**
 * Places of blocks in a turn. They are sought among the plain records, since reading thousands of
 * observed ones for every piece of an answer would make long turns slow; views must not rely on it.
 */
const plainBlocks = (turn: ChatTurn) => toRaw(toRaw(turn).blocks)

const matching =
  <Type extends BlockType>(type: Type, fits: Test<Type> = () => true) =>
  (block: TurnBlock) =>
    block.type === type && fits(block as BlockOf<Type>)

const blockAt = <Type extends BlockType>(turn: ChatTurn, place: number) =>
  turn.blocks[place] as BlockOf<Type> | undefined

/** Answers the block as the turn holds it, whose changes are seen. */
export function addBlock<Block extends TurnBlock>(turn: ChatTurn, block: Block): Block {
  turn.blocks.push(block)
  return turn.blocks.at(-1) as Block
}

export function blocksOf<Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate?: Test<Type>,
): BlockOf<Type>[] {
  const isSought = matching(type, predicate)
  const found: BlockOf<Type>[] = []
  plainBlocks(turn).forEach((block, place) => {
    if (isSought(block)) found.push(blockAt<Type>(turn, place)!)
  })
  return found
}

export const findBlock = <Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate: Test<Type>,
) => blockAt<Type>(turn, plainBlocks(turn).findIndex(matching(type, predicate)))

export const findLastBlock = <Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate?: Test<Type>,
) => blockAt<Type>(turn, plainBlocks(turn).findLastIndex(matching(type, predicate)))
