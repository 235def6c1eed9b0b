import type { NewCanvasNode } from '../records'

type Placed = Pick<NewCanvasNode, 'position_x' | 'position_y'>

/** Numbers may be kept less exactly than they were sent. */
const isNear = (one = 0, other = 0) => Math.abs(one - other) < 0.1

export const isSamePlace = (sent: Placed, found: Placed): boolean =>
  isNear(sent.position_x, found.position_x) && isNear(sent.position_y, found.position_y)
