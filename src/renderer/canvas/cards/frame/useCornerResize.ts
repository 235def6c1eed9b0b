/*
 * Turns a press on a card's corner into a resize. The start rectangle and the limits are fixed at
 * the press; each pointer move then works out the whole rectangle anew and writes it to the board.
 * Release or cancel removes the listeners and hands the last rectangle to the caller. Disposing
 * the scope ends a resize without that report.
 */
import { useEventListener } from '@vueuse/core'
import { onScopeDispose } from 'vue'
import type { BoardNodeData } from '../../../canvasData/board/types'
import type { StageRectangle } from '../cardContext'
import { useCardContext } from '../cardContext'
import type { CardShape } from './cardShape'
import { dragCorner } from './dragCorner'
import type { Corner, Range } from './dragCorner'

interface ResizedCard {
  id: string
  data: BoardNodeData
  shape: CardShape
  /** Its own height tells how low the card may become. */
  frame: HTMLElement | null
}

/**
 * The inline minimum height would hide how low the content reaches, so it is lifted for the
 * measurement and put back at once.
 */
function measureContent(frame: HTMLElement): number {
  const { minHeight } = frame.style
  frame.style.minHeight = '0'
  const height = frame.offsetHeight
  frame.style.minHeight = minHeight
  return height
}

/** Resizes a card while one of its corners is pulled, and tells where that has ended. */
export function useCornerResize(
  card: ResizedCard,
  onEnd: (rectangle: StageRectangle, hasMoved: boolean) => void,
) {
  const { board } = useCardContext()
  let stop = () => {}
  onScopeDispose(() => stop())

  return (press: PointerEvent, corner: Corner): void => {
    if (press.button !== 0 || !card.frame) return
    const { id, data, shape } = card
    const content = shape.minHeight ?? measureContent(card.frame)
    const start = {
      ...board.nodes.value.find((node) => node.id === id)!.position,
      width: data.width || shape.width,
      height: data.height || content,
    }
    // Without a maximum both limits are the start height, so a pull changes neither the height nor
    // y.
    const height: Range = shape.maxHeight
      ? [content, shape.maxHeight]
      : [start.height, start.height]
    const limits = { width: [shape.minWidth, shape.maxWidth] as Range, height }
    const zoom = board.getZoom()
    let reached = start

    function pull({ clientX, clientY }: PointerEvent): void {
      // The pointer moves in screen pixels, the card in board units: at zoom 0.5, 30 pixels are 60
      // units.
      const by = { x: (clientX - press.clientX) / zoom, y: (clientY - press.clientY) / zoom }
      reached = dragCorner(corner, start, by, limits)
      board.moveNode(id, { x: reached.x, y: reached.y })
      board.updateNodeData(id, {
        width: Math.round(reached.width),
        ...(shape.maxHeight && { height: Math.round(reached.height) }),
      })
    }

    board.cardInUse.value = { id, use: 'resizing' }
    const removals = [
      useEventListener(window, 'pointermove', pull),
      useEventListener(window, ['pointerup', 'pointercancel'], () => {
        stop()
        // The flag speaks of the position alone: after a pull at the bottom right corner it is
        // false, however much the size has changed.
        onEnd(reached, reached.x !== start.x || reached.y !== start.y)
      }),
    ]
    // Replaces itself with an empty function, so that a later disposal doesn't clear a cardInUse
    // that another card has set since.
    stop = () => {
      for (const remove of removals) remove()
      stop = () => {}
      board.cardInUse.value = null
    }
    // The release then counts as one on the grip, not as a click on whatever lies below it.
    ;(press.currentTarget as Element).setPointerCapture(press.pointerId)
  }
}
