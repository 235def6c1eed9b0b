import { useVueFlow } from '@vue-flow/core'
import { useId } from 'vue'
import { applyNodeChanges } from './applyNodeChanges'

export type BoardFlow = ReturnType<typeof useVueFlow>

/** What the board library knows of one board: its cards, lines and view. */
export function useBoardFlow(): BoardFlow {
  const flow = useVueFlow(`board-${useId()}`)
  flow.applyDefault.value = false
  flow.onNodesChange((changes) => applyNodeChanges(flow, changes))
  flow.onEdgesChange((changes) => void flow.applyEdgeChanges(changes))
  return flow
}
