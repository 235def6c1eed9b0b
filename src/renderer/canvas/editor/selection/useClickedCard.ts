import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard } from '../types'

/** A click on one of several selected cards leaves that one selected; under Shift it takes it out. */
export function useClickedCard({ selectedNodes }: EditorBoard, flow: BoardFlow): void {
  flow.onNodeClick(({ node }) => {
    if (selectedNodes.value.length > 1 && !flow.multiSelectionActive.value)
      flow.addSelectedNodes([node])
  })
}
