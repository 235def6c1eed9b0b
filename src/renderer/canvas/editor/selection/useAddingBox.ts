import type { GraphNode } from '@vue-flow/core'
import { useEventListener } from '@vueuse/core'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard } from '../types'

/** A selection box that is begun under Shift adds to what is selected, as a click does. */
export function useAddingBox({ element }: EditorBoard, flow: BoardFlow): void {
  let kept: GraphNode[] = []

  useEventListener(
    element,
    'pointerdown',
    ({ shiftKey }) => (kept = shiftKey ? flow.getSelectedNodes.value : []),
    { capture: true },
  )
  // The library deselects them with each step of the box.
  flow.onNodesChange(() => {
    for (const node of kept) node.selected = true
  })
  flow.onSelectionEnd(() => {
    kept = []
    // The frame round all of them would double that of a single one.
    flow.nodesSelectionActive.value = flow.getSelectedNodes.value.length > 1
  })
}
