import { computed, reactive } from 'vue'

const STEP = 1.25
const [MIN_SCALE, MAX_SCALE] = [0.1, 20]

/** How a picture lies on its stage: moved, turned and enlarged, from the middle. */
export function useImageStage() {
  const place = reactive({ x: 0, y: 0, scale: 1, turns: 0 })

  /** The point, counted from the middle of the stage, stays where it is. */
  function zoom(factor: number, x = 0, y = 0): void {
    const scale = Math.min(MAX_SCALE, Math.max(MIN_SCALE, place.scale * factor))
    const change = scale / place.scale
    Object.assign(place, {
      scale,
      x: x - (x - place.x) * change,
      y: y - (y - place.y) * change,
    })
  }

  return {
    place,
    transform: computed(
      () =>
        `translate(${place.x}px, ${place.y}px) rotate(${place.turns * 90}deg) scale(${place.scale})`,
    ),
    zoom,
    zoomIn: () => zoom(STEP),
    zoomOut: () => zoom(1 / STEP),
    rotate: () => void place.turns++,
    move(byX: number, byY: number): void {
      place.x += byX
      place.y += byY
    },
    /** One pixel of the picture on one of the screen. */
    showOriginal: ({ naturalWidth, clientWidth }: HTMLImageElement): void =>
      void Object.assign(place, {
        x: 0,
        y: 0,
        scale: clientWidth ? (naturalWidth || clientWidth) / clientWidth : 1,
      }),
  }
}
