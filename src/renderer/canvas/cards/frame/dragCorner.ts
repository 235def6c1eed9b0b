import type { StageRectangle } from '../cardContext'

export const CORNERS = ['tl', 'tr', 'bl', 'br'] as const
export type Corner = (typeof CORNERS)[number]

/** Least and most. Where the least is more than the most, the most holds. */
export type Range = [number, number]

const within = ([least, most]: Range, value: number) => Math.min(most, Math.max(least, value))

/** What a rectangle becomes as one of its corners is pulled; the opposite corner stays. */
export function dragCorner(
  corner: Corner,
  start: StageRectangle,
  pull: { x: number; y: number },
  limits: { width: Range; height: Range },
): StageRectangle {
  const isLeft = corner.endsWith('l')
  const isTop = corner.startsWith('t')
  const width = within(limits.width, start.width + (isLeft ? -pull.x : pull.x))
  const height = within(limits.height, start.height + (isTop ? -pull.y : pull.y))
  return {
    x: isLeft ? start.x + start.width - width : start.x,
    y: isTop ? start.y + start.height - height : start.y,
    width,
    height,
  }
}
