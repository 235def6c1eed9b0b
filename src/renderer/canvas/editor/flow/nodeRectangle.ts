import type { BoardNode } from '../../../canvasData/board/types'
import type { Point } from '../types'

export interface Rectangle extends Point {
  width: number
  height: number
}

const WIDTH = 200
const HEIGHT = 120

/** A card on the board, or about to come there. */
export interface Placed extends Pick<BoardNode, 'position' | 'data'> {
  dimensions?: { width: number; height: number }
}

/** As it is drawn; before that, as large as it says or as cards usually are. */
export function nodeRectangle({ position, dimensions, data }: Placed): Rectangle {
  return {
    x: position.x,
    y: position.y,
    width: dimensions?.width || data.width || WIDTH,
    height: dimensions?.height || data.height || HEIGHT,
  }
}

export const centreOf = ({ x, y, width, height }: Rectangle): Point => ({
  x: x + width / 2,
  y: y + height / 2,
})

/** The smallest one that holds them all. */
export function unite(rectangles: Rectangle[]): Rectangle {
  const x = Math.min(...rectangles.map((one) => one.x))
  const y = Math.min(...rectangles.map((one) => one.y))
  const right = Math.max(...rectangles.map((one) => one.x + one.width))
  const bottom = Math.max(...rectangles.map((one) => one.y + one.height))
  return { x, y, width: right - x, height: bottom - y }
}
