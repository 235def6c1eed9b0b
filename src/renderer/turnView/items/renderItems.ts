import type {
  ThinkingBlockRecord,
  ToolCallBlockRecord,
  TurnBlock,
} from '../../conversation/chatTurn'
import { dedupeBlocks } from './dedupeBlocks'
import { visibleBlocks } from './visibleBlocks'

export type FoldedBlock = ToolCallBlockRecord | ThinkingBlockRecord

export type TurnRenderItem =
  | { kind: 'block'; id: string; block: TurnBlock }
  /** Finished steps behind one line. Named after the first, so that it stays itself while it grows. */
  | { kind: 'meta-fold'; id: string; blocks: FoldedBlock[] }

/** Drawings stay in view. */
const isFoldableBlock = (block: TurnBlock): block is FoldedBlock =>
  block.type === 'tool_call'
    ? block.status === 'completed' && (!block.widget || block.widget.renderMode === 'html')
    : block.type === 'thinking' && !block.isStreaming

function fold(blocks: TurnBlock[]): TurnRenderItem[] {
  const items: TurnRenderItem[] = []
  for (const block of blocks) {
    const last = items.at(-1)
    if (!isFoldableBlock(block)) items.push({ kind: 'block', id: block.id, block })
    else if (last?.kind === 'meta-fold') last.blocks.push(block)
    else items.push({ kind: 'meta-fold', id: `mf-${block.id}`, blocks: [block] })
  }
  return items
}

/** What the agent's side of a turn shows, in order. */
export const toRenderItems = (blocks: TurnBlock[]): TurnRenderItem[] =>
  fold(visibleBlocks(dedupeBlocks(blocks)))

const partsOf = (item: TurnRenderItem) => (item.kind === 'block' ? [item.block] : item.blocks)

function isSameItem(item: TurnRenderItem, other: TurnRenderItem): boolean {
  const [parts, others] = [partsOf(item), partsOf(other)]
  return (
    item.id === other.id &&
    parts.length === others.length &&
    parts.every((part, index) => part === others[index])
  )
}

/** The earlier items where nothing changed, so that a growing text redraws nothing but itself. */
export function keepSameItems(
  items: TurnRenderItem[],
  earlier: TurnRenderItem[] = [],
): TurnRenderItem[] {
  const kept = items.map((item, index) => {
    const known = earlier[index]
    return known && isSameItem(item, known) ? known : item
  })
  const isUnchanged =
    kept.length === earlier.length && kept.every((item, index) => item === earlier[index])
  return isUnchanged ? earlier : kept
}
