import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'

/** From here on a press is a drag and chooses nothing. */
const DRAG_PX = 5

/** Lets the pointer pull a row that is wider than its view. */
export function useDraggedScroll(row: Readonly<Ref<HTMLElement | null>>): void {
  let from: { x: number; scroll: number } | undefined
  let isDragged = false

  useEventListener(row, 'pointerdown', ({ button, pointerType, clientX }: PointerEvent) => {
    const { scrollLeft, scrollWidth, clientWidth } = row.value!
    isDragged = false
    // Fingers scroll by themselves.
    if (button === 0 && pointerType === 'mouse' && scrollWidth > clientWidth)
      from = { x: clientX, scroll: scrollLeft }
  })
  useEventListener(window, 'pointermove', ({ clientX }: PointerEvent) => {
    if (!from || !row.value) return
    isDragged ||= Math.abs(clientX - from.x) > DRAG_PX
    if (isDragged) row.value.scrollLeft = from.scroll + from.x - clientX
  })
  useEventListener(window, ['pointerup', 'pointercancel'], () => (from = undefined))
  useEventListener(
    row,
    'click',
    (event: MouseEvent) => {
      if (isDragged) event.stopPropagation()
      isDragged = false
    },
    { capture: true },
  )
}
