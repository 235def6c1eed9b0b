import { computed, onScopeDispose, shallowRef } from 'vue'
import type { BoardFlow } from './useBoardFlow'

const PER_FRAME = 20

/** Brings the cards of a large board into the document a few in each frame, so that the page never stands still. */
export function useGradualDrawing(flow: BoardFlow) {
  const waiting = shallowRef<ReadonlySet<string>>(new Set())
  const isDrawn = (id: string) => !waiting.value.has(id)
  const { getNodes, getEdges } = flow
  // The library draws what these two name.
  Object.assign(flow, {
    getNodes: computed(() =>
      waiting.value.size ? getNodes.value.filter(({ id }) => isDrawn(id)) : getNodes.value,
    ),
    getEdges: computed(() =>
      waiting.value.size
        ? getEdges.value.filter(({ source, target }) => isDrawn(source) && isDrawn(target))
        : getEdges.value,
    ),
  })

  let frame = 0
  function drawOn(): void {
    waiting.value = new Set([...waiting.value].slice(PER_FRAME))
    if (waiting.value.size) frame = requestAnimationFrame(drawOn)
  }
  onScopeDispose(() => cancelAnimationFrame(frame))

  /** The cards that are named come later, in this order. */
  return function drawLater(ids: string[]): void {
    cancelAnimationFrame(frame)
    waiting.value = new Set(ids)
    frame = requestAnimationFrame(drawOn)
  }
}
