import type { ChatTurn, TurnBlock } from '../chatTurn'

type BlockType = TurnBlock['type']
export type BlockOf<Type extends BlockType> = Extract<TurnBlock, { type: Type }>

const matching =
  <Type extends BlockType>(type: Type, fits: (block: BlockOf<Type>) => boolean = () => true) =>
  (block: TurnBlock): block is BlockOf<Type> =>
    block.type === type && fits(block as BlockOf<Type>)

export const blocksOf = <Type extends BlockType>(turn: ChatTurn, type: Type): BlockOf<Type>[] =>
  turn.blocks.filter(matching(type))

export const findBlock = <Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate: (block: BlockOf<Type>) => boolean,
): BlockOf<Type> | undefined => turn.blocks.find(matching(type, predicate))

export const findLastBlock = <Type extends BlockType>(
  turn: ChatTurn,
  type: Type,
  predicate?: (block: BlockOf<Type>) => boolean,
): BlockOf<Type> | undefined => turn.blocks.findLast(matching(type, predicate))
