import { getBezierPath, Position } from '@vue-flow/core'
import { centreOf } from '../flow/nodeRectangle'
import type { Rectangle } from '../flow/nodeRectangle'
import type { Point } from '../types'

const SIDES: Record<string, Position> = {
  top: Position.Top,
  bottom: Position.Bottom,
  left: Position.Left,
  right: Position.Right,
}

/** Of a line that was drawn by no hand: where the other card lies. */
function facingSide(from: Rectangle, to: Rectangle): Position {
  const [start, end] = [centreOf(from), centreOf(to)]
  const [dx, dy] = [end.x - start.x, end.y - start.y]
  if (Math.abs(dx) > Math.abs(dy)) return dx > 0 ? Position.Right : Position.Left
  return dy > 0 ? Position.Bottom : Position.Top
}

function pointOn({ x, y, width, height }: Rectangle, side: Position): Point {
  if (side === Position.Left) return { x, y: y + height / 2 }
  if (side === Position.Right) return { x: x + width, y: y + height / 2 }
  return { x: x + width / 2, y: side === Position.Top ? y : y + height }
}

interface End {
  rectangle: Rectangle
  /** The side's name; null for a line that keeps none. */
  handle: string | null | undefined
}

/** Taken from the cards' rectangles, since cards have handles only while lines are drawn. */
export function lineShape(from: End, to: End): string {
  const sourcePosition = SIDES[from.handle ?? ''] ?? facingSide(from.rectangle, to.rectangle)
  const targetPosition = SIDES[to.handle ?? ''] ?? facingSide(to.rectangle, from.rectangle)
  const [start, end] = [
    pointOn(from.rectangle, sourcePosition),
    pointOn(to.rectangle, targetPosition),
  ]
  const [path] = getBezierPath({
    sourceX: start.x,
    sourceY: start.y,
    sourcePosition,
    targetX: end.x,
    targetY: end.y,
    targetPosition,
  })
  return path
}
