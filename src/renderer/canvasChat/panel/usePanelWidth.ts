import { ref } from 'vue'

const DEFAULT_WIDTH = 380
const MIN_WIDTH = 320
const MAX_WIDTH = 560

/** The panel stands at the window's right edge, so dragging its own to the left widens it. */
export function usePanelWidth() {
  const panelWidth = ref(DEFAULT_WIDTH)
  const set = (width: number) =>
    void (panelWidth.value = Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, width)))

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
