import type { BoardNode } from '../../../canvasData/board/types'
import { centreOf, nodeRectangle } from '../flow/nodeRectangle'
import {
  buildStageValue,
  SCAFFOLD_TYPE_DOUBLE_DIAMOND,
} from '../../../canvasData/stages/doubleDiamond'
import type { StageColumns } from './useStageColumns'

/** By what the card carries, or by where it lies. */
export function belongsToStage(
  { position, data }: BoardNode,
  stageKey: string,
  { hitStage }: StageColumns,
): boolean {
  const stage = buildStageValue(SCAFFOLD_TYPE_DOUBLE_DIAMOND, stageKey)
  if (data.stage === stageKey || data.stage === stage) return true
  return hitStage(centreOf(nodeRectangle({ position, data }))) === stage
}
