import type { BoardNode } from '../../../canvasData/board/types'
import type { StageColumn } from './useStageColumns'

export const STAGE_NODE_PREFIX = 'stage-container-'

/** They lie under every card. */
export const columnNode = ({ stage: _stage, rect, ...stage }: StageColumn): BoardNode => ({
  id: STAGE_NODE_PREFIX + rect.stage_key,
  type: 'container',
  position: { x: rect.x, y: rect.y },
  data: { ...stage, width: rect.width, height: rect.height },
  style: { width: `${rect.width}px` },
  zIndex: -1,
})

export const isColumn = ({ type }: BoardNode): boolean => type === 'container'
