import { watch } from 'vue'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard } from '../types'

/** Which cards stay selected when one of them, or another one, is clicked. */
export function useClickedCard({ selectedNodes, cardInUse }: EditorBoard, flow: BoardFlow): void {
  // Under Shift a click takes the card out.
  flow.onNodeClick(({ node }) => {
    if (selectedNodes.value.length > 1 && !flow.multiSelectionActive.value)
      flow.addSelectedNodes([node])
  })

  // Keys that follow what was typed must not meet a card elsewhere.
  watch(cardInUse, (card) => {
    if (card?.use === 'typing' && selectedNodes.value.some(({ id }) => id !== card.id))
      flow.removeSelectedElements()
  })
}
