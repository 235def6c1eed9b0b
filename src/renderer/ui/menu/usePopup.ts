import { useEventListener, useResizeObserver } from '@vueuse/core'
import { shallowRef } from 'vue'
import type { Ref } from 'vue'
import { leavesByTab } from '../tabStops'
import { placeAtPoint, placeBeside } from './placePopup'
import type { Point, PopupPlace } from './placePopup'

/** The button that a panel belongs to, or the place of the pointer. */
export type PopupAnchor = Pick<Element, 'getBoundingClientRect'> | Point

export interface PopupOptions {
  anchor: PopupAnchor
  side?: 'above' | 'below'
  align?: 'start' | 'end'
}

/** Keeps a panel beside its anchor, and closes it for a press elsewhere, Escape, and a Tab that leads out of it. */
export function usePopup(
  panel: Readonly<Ref<HTMLElement | null>>,
  options: PopupOptions,
  close: () => void,
) {
  const place = shallowRef<PopupPlace>()
  const opener = document.activeElement as HTMLElement | null

  function settle(): void {
    if (!panel.value) return
    // Its whole height, also while a lack of room cuts it.
    const { offsetWidth: width, offsetHeight, clientHeight, scrollHeight } = panel.value
    const size = { width, height: scrollHeight + offsetHeight - clientHeight }
    const room = { width: innerWidth, height: innerHeight }
    const { anchor, side = 'below', align = 'start' } = options
    place.value =
      'getBoundingClientRect' in anchor
        ? placeBeside(anchor.getBoundingClientRect(), size, room, side, align)
        : placeAtPoint(anchor, size, room)
  }
  const returnFocus = () => opener?.focus()

  /** The button's own press toggles the panel, and would open it again. */
  function closeFromOutside({ target }: Event): void {
    const { anchor } = options
    const isInside = [panel.value, anchor].some(
      (place) => place instanceof Element && place.contains(target as Node),
    )
    if (!isInside) close()
  }

  useResizeObserver(panel, settle)
  // A press in a frame shows only as the window's loss of focus.
  useEventListener(window, ['resize', 'blur'], close)
  useEventListener(document, 'pointerdown', closeFromOutside, { capture: true })
  useEventListener(panel, 'keydown', (event) => {
    const isLeaving = event.key === 'Tab' && leavesByTab(panel.value!, event)
    if (event.isComposing || (event.key !== 'Escape' && !isLeaving)) return
    event.preventDefault()
    event.stopPropagation()
    close()
    returnFocus()
  })
  return { place, settle, returnFocus }
}
