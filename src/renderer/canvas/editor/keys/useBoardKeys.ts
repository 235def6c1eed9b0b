/*
 * Turns key presses into actions on the board. The listener on the document asks isMeant whether a
 * press concerns the board, then lets act carry it out; the browser's own response is held back
 * only if act has used the key. The click listener takes the focus off toolbar buttons, so that
 * the next keys come from the body, which isMeant accepts.
 */
import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard, Point } from '../types'

const TEXT_FIELD = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
const STEP = 5
const BIG_STEP = 20
const ARROWS: Record<string, Point> = {
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
}

export interface KeyActions {
  remove(): void
  selectAll(): void
  deselect(): void
  /** By a distance on the board. */
  move(distance: Point): void
}

/** The board hears keys while it is shown and nothing covers it, wherever in the page they are pressed. */
export function useBoardKeys(
  { element }: EditorBoard,
  flow: BoardFlow,
  isShown: Ref<boolean>,
  { remove, selectAll, deselect, move }: KeyActions,
): void {
  function isMeant({ target, isComposing }: KeyboardEvent): boolean {
    const place = target as HTMLElement
    // Whatever covers the page makes it inert.
    if (!isShown.value || isComposing || !element.value || element.value.closest('[inert]'))
      return false
    if (place.closest?.(TEXT_FIELD)) return false
    // With nothing focused a key press has the body as its target. Controls focused outside the
    // board keep their keys.
    return place === document.body || element.value.contains(place)
  }

  function select(target: HTMLElement): boolean {
    const { id } = target.dataset
    const node = target.matches('.vue-flow__node') && flow.findNode(id)
    if (node) flow.addSelectedNodes([node])
    const edge = target.matches('.vue-flow__edge') && flow.findEdge(id)
    // Enter on a focused line is passed on as a click on it, so whatever listens for such clicks
    // responds.
    if (edge) flow.emits.edgeClick({ event: new MouseEvent('click'), edge })
    // False for anything else, so Enter still presses a focused button inside the board.
    return Boolean(node || edge)
  }

  function act({ key, shiftKey, ctrlKey, metaKey, target }: KeyboardEvent): boolean {
    const arrow = ARROWS[key]
    // With Ctrl or Cmd held only A is taken; other combinations stay with the browser.
    if (ctrlKey || metaKey) {
      if (key === 'a') selectAll()
      return key === 'a'
    }
    if (arrow) {
      // ArrowLeft moves by x -5, with Shift by x -20.
      const step = shiftKey ? BIG_STEP : STEP
      move({ x: arrow.x * step, y: arrow.y * step })
    } else if (key === 'Delete' || key === 'Backspace') remove()
    else if (key === 'Escape') deselect()
    else return key === 'Enter' && select(target as HTMLElement)
    return true
  }

  // After a click on a tool the keys are the board's again: Space moves its view.
  useEventListener(
    element,
    'click',
    ({ detail }) => {
      const tool = document.activeElement?.closest<HTMLElement>('[role="toolbar"] button')
      // A click made by the keyboard has a detail of 0 and keeps its focus, so the user can go on
      // from that button.
      if (detail > 0 && !tool?.closest('[role="dialog"]')) tool?.blur()
    },
    { capture: true },
  )

  useEventListener(
    document,
    'keydown',
    (event) => {
      if (isMeant(event) && act(event)) event.preventDefault()
    },
    { capture: true },
  )
}
