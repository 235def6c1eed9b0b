import { useEventListener } from '@vueuse/core'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard } from '../types'

/** Whoever goes through the board by keyboard sees where they are. */
export function useFocusInView({ element }: EditorBoard, { viewport, setViewport }: BoardFlow) {
  useEventListener(element, 'focusin', ({ target }) => {
    const view = element.value!.getBoundingClientRect()
    const place = (target as Element).getBoundingClientRect()
    const isSeen =
      place.right > view.left &&
      place.left < view.right &&
      place.bottom > view.top &&
      place.top < view.bottom
    if (isSeen) return
    const { x, y, zoom } = viewport.value
    void setViewport({
      x: x + (view.left + view.right - place.left - place.right) / 2,
      y: y + (view.top + view.bottom - place.top - place.bottom) / 2,
      zoom,
    })
  })
}
