import { computed } from 'vue'
import type { BoardFlow } from '../flow/useBoardFlow'
import { ZOOM_MAX, ZOOM_MIN, ZOOM_STEP } from './zoomRange'

const DURATION_MS = 150

/** Steps through the sizes in which the board is shown. */
export function useZoom({ viewport, zoomTo }: BoardFlow) {
  const percent = computed(() => Math.round(viewport.value.zoom * 100))
  /** Quick presses count from where the running movement will end. */
  let goal = { zoom: 1, until: 0 }

  function step(by: number): void {
    const now = performance.now()
    const from = now < goal.until ? goal.zoom : viewport.value.zoom
    goal = {
      zoom: Math.min(ZOOM_MAX, Math.max(ZOOM_MIN, from + by)),
      until: now + DURATION_MS,
    }
    void zoomTo(goal.zoom, { duration: DURATION_MS })
  }

  return {
    percent,
    canZoomIn: computed(() => percent.value < ZOOM_MAX * 100),
    canZoomOut: computed(() => percent.value > ZOOM_MIN * 100),
    zoomIn: () => step(ZOOM_STEP),
    zoomOut: () => step(-ZOOM_STEP),
  }
}
