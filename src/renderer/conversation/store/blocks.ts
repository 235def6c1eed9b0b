import type { ChatTurn, TurnBlock } from '../chatTurn'

type BlockType = TurnBlock['type']
export type BlockOf<Type extends BlockType> = Extract<TurnBlock, { type: Type }>

const isOfType =
  <Type extends BlockType>(type: Type) =>
  (block: TurnBlock): block is BlockOf<Type> =>
    block.type === type

export const blocksOf = <Type extends BlockType>(turn: ChatTurn, type: Type): BlockOf<Type>[] =>
  turn.blocks.filter(isOfType(type))

export function findLastBlock<Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate: (block: BlockOf<Type>) => boolean = () => true,
): BlockOf<Type> | undefined {
  const isType = isOfType(type)
  return turn.blocks.findLast((block): block is BlockOf<Type> => isType(block) && predicate(block))
}

export const findBlock = <Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate: (block: BlockOf<Type>) => boolean,
): BlockOf<Type> | undefined => blocksOf(turn, type).find(predicate)
