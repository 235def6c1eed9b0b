import { onScopeDispose, shallowRef, watch } from 'vue'
import type { EditorBoard } from '../types'

const PER_FRAME = 10

/** Gives cards the handles from which lines are drawn, only under the line tool and a few cards in each frame. */
export function useHandles(board: EditorBoard, nearestFirst: () => string[]) {
  /** Null for every card. */
  const holders = shallowRef<ReadonlySet<string> | null>(new Set())
  let frame = 0

  watch(board.activeTool, (tool) => {
    cancelAnimationFrame(frame)
    holders.value = new Set()
    if (tool !== 'line') return
    const ids = nearestFirst()
    let given = 0
    function giveOn(): void {
      given += PER_FRAME
      holders.value = given < ids.length ? new Set(ids.slice(0, given)) : null
      if (holders.value) frame = requestAnimationFrame(giveOn)
    }
    giveOn()
  })
  onScopeDispose(() => cancelAnimationFrame(frame))

  return (id: string): boolean => holders.value?.has(id) ?? true
}
