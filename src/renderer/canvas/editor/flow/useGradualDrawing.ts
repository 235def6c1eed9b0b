import { computed, onScopeDispose, shallowRef } from 'vue'
import type { BoardFlow } from './useBoardFlow'

const MOST_PER_FRAME = 20
const FEWEST_PER_FRAME = 4
const LONG_FRAME_MS = 40

/** Brings the cards of a large board into the document a few in each frame, so that the page never stands still. */
export function useGradualDrawing(flow: BoardFlow) {
  const waiting = shallowRef<ReadonlySet<string>>(new Set())
  const isDrawn = (id: string) => !waiting.value.has(id)
  const { getNodes } = flow
  // The library draws what these two name. Lines are drawn beside it.
  Object.assign(flow, {
    getNodes: computed(() =>
      waiting.value.size ? getNodes.value.filter(({ id }) => isDrawn(id)) : getNodes.value,
    ),
    getEdges: computed(() => []),
  })

  let frame = 0
  let lastTime = 0
  let count = MOST_PER_FRAME
  function drawOn(time: number): void {
    // A slow machine gets fewer at a time, so that it still answers the user.
    const isSlow = time - lastTime > LONG_FRAME_MS
    count = isSlow ? Math.max(FEWEST_PER_FRAME, count / 2) : Math.min(MOST_PER_FRAME, count + 1)
    lastTime = time
    waiting.value = new Set([...waiting.value].slice(count))
    if (waiting.value.size) frame = requestAnimationFrame(drawOn)
  }
  onScopeDispose(() => cancelAnimationFrame(frame))

  /** The cards that are named come later, in this order. */
  return function drawLater(ids: string[]): void {
    cancelAnimationFrame(frame)
    waiting.value = new Set(ids)
    lastTime = performance.now()
    frame = requestAnimationFrame(drawOn)
  }
}
