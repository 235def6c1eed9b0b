import type { BoardNode } from '../../../canvasData/board/types'
import {
  buildStageValue,
  SCAFFOLD_TYPE_DOUBLE_DIAMOND,
} from '../../../canvasData/stages/doubleDiamond'
import type { StageColumns } from './useStageColumns'

/** By what the card carries, or by where it lies. */
export function belongsToStage(
  card: BoardNode,
  stageKey: string,
  { stageUnder }: StageColumns,
): boolean {
  const stage = buildStageValue(SCAFFOLD_TYPE_DOUBLE_DIAMOND, stageKey)
  return [card.data.stage, stageUnder(card)].includes(stage) || card.data.stage === stageKey
}
