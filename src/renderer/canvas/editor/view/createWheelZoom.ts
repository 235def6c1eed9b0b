import type { BoardFlow } from '../flow/useBoardFlow'
import { ZOOM_MAX, ZOOM_MIN } from './zoomRange'

/** A wheel moves in larger steps than fingers on a touchpad. */
const MOST_PER_EVENT = 20
const STRENGTH = 0.01

/** Pinching, which reaches the page as a turn of the wheel under Control, and that itself. The library takes it for panning on most systems. */
export const createWheelZoom =
  ({ d3Zoom, d3Selection, viewport, vueFlowRef }: BoardFlow) =>
  (event: WheelEvent): void => {
    if (!event.ctrlKey || !d3Zoom.value || !d3Selection.value || !vueFlowRef.value) return
    event.preventDefault()
    event.stopPropagation()
    const turn = Math.max(-MOST_PER_EVENT, Math.min(MOST_PER_EVENT, event.deltaY))
    const zoom = viewport.value.zoom * 2 ** (-turn * STRENGTH)
    const { left, top } = vueFlowRef.value.getBoundingClientRect()
    d3Zoom.value.scaleTo(d3Selection.value, Math.max(ZOOM_MIN, Math.min(ZOOM_MAX, zoom)), [
      event.clientX - left,
      event.clientY - top,
    ])
  }
