export interface Point {
  x: number
  y: number
}

export interface Size {
  width: number
  height: number
}

export type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>

export interface PopupPlace {
  left: number
  top: number
  maxHeight: number
}

const GAP = 8
const EDGE = 8
const LEAST_HEIGHT = 120

const clamp = (start: number, length: number, room: number) =>
  Math.max(EDGE, Math.min(start, room - EDGE - length))

/** At the pointer, moved until it is whole. */
export function placeAtPoint({ x, y }: Point, popup: Size, room: Size): PopupPlace {
  return {
    left: clamp(x, popup.width, room.width),
    top: clamp(y, popup.height, room.height),
    maxHeight: room.height - 2 * EDGE,
  }
}

/** Above or below its button; on the other side where it fits better. */
export function placeBeside(
  anchor: Box,
  popup: Size,
  room: Size,
  wanted: 'above' | 'below',
  align: 'start' | 'end',
): PopupPlace {
  const space = {
    above: anchor.top - GAP - EDGE,
    below: room.height - anchor.bottom - GAP - EDGE,
  }
  const other = wanted === 'above' ? 'below' : 'above'
  const isCramped = popup.height > space[wanted] && space[other] > space[wanted]
  const side = isCramped ? other : wanted
  const maxHeight = Math.max(space[side], LEAST_HEIGHT)
  const height = Math.min(popup.height, maxHeight)
  const start = align === 'start' ? anchor.left : anchor.right - popup.width
  return {
    left: clamp(start, popup.width, room.width),
    top: side === 'above' ? anchor.top - GAP - height : anchor.bottom + GAP,
    maxHeight,
  }
}

/** To the right of a menu's row, or to its left where that is too narrow. */
export function placeAtSide(row: Box, popup: Size, room: Size): Pick<PopupPlace, 'left' | 'top'> {
  const right = row.right + GAP
  const isRoomy = right + popup.width <= room.width
  return {
    left: isRoomy ? right : Math.max(EDGE, row.left - GAP - popup.width),
    top: clamp(row.top, popup.height, room.height),
  }
}
