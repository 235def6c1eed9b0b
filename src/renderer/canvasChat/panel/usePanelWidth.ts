import { useElementSize } from '@vueuse/core'
import { computed, ref } from 'vue'

const DEFAULT_WIDTH = 380
const MIN_WIDTH = 320
const MAX_WIDTH = 560

/**
 * The panel stands at the window's right edge, so dragging its own to the left widens it. The board
 * beside it keeps half of the place.
 */
export function usePanelWidth(place: () => HTMLElement | null | undefined) {
  const wanted = ref(DEFAULT_WIDTH)
  const { width: room } = useElementSize(place)
  /** Unknown until the canvas is on the page. */
  const half = computed(() => room.value / 2 || Infinity)
  const fit = (width: number) => Math.max(MIN_WIDTH, Math.min(MAX_WIDTH, half.value, width))
  const panelWidth = computed(() => fit(wanted.value))
  const set = (width: number) => void (wanted.value = fit(width))

  function startResize(press: PointerEvent): void {
    if (press.button !== 0) return
    press.preventDefault()
    const handle = press.currentTarget as HTMLElement
    const start = panelWidth.value + press.clientX
    const follow = ({ clientX }: PointerEvent) => set(start - clientX)
    handle.setPointerCapture(press.pointerId)
    handle.addEventListener('pointermove', follow)
    handle.addEventListener(
      'lostpointercapture',
      () => handle.removeEventListener('pointermove', follow),
      { once: true },
    )
  }

  return { panelWidth, startResize, widen: (by: number) => set(panelWidth.value + by) }
}
