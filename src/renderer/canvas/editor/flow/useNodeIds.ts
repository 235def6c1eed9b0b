import { ref, shallowReactive, toRaw, watch } from 'vue'
import type { CardInUse } from '../types'
import type { BoardFlow } from './useBoardFlow'
import { usePress } from './usePress'

/** New cards stand under temporary ids until the backend has given them theirs. */
export function useNodeIds(flow: BoardFlow) {
  const cardInUse = ref<CardInUse | null>(null)
  /** Each of a card's two ids leads to the other. */
  const otherIds = new Map<string, string>()
  const waiting = shallowReactive(new Map<string, string>())

  const findNode = (id: string) => flow.findNode(id) ?? flow.findNode(otherIds.get(id))

  function swap(temporaryId: string, id: string): void {
    const node = flow.findNode(temporaryId)
    if (!node) return
    const all = flow.nodes.value
    all.splice(all.indexOf(node), 1, { ...toRaw(node), id })
    const known = flow.findNode(id)!
    for (const edge of flow.edges.value) {
      if (edge.source === temporaryId) Object.assign(edge, { source: id, sourceNode: known })
      if (edge.target === temporaryId) Object.assign(edge, { target: id, targetNode: known })
    }
  }

  /** The card is drawn anew under its id: a drag or a click would miss it, and a text lose its caret. */
  const isPressed = usePress()
  const isFree = (id: string) => !isPressed.value && cardInUse.value?.id !== id
  watch(
    () => [...waiting].filter(([temporaryId]) => isFree(temporaryId)),
    (free) => {
      for (const [temporaryId, id] of free) if (waiting.delete(temporaryId)) swap(temporaryId, id)
    },
  )

  return {
    cardInUse,
    findNode,
    replaceNodeId(temporaryId: string, id: string): void {
      otherIds.set(temporaryId, id).set(id, temporaryId)
      waiting.set(temporaryId, id)
    },
  }
}
