import { computed, onScopeDispose, provide, ref } from 'vue'
import { useCanvasPersist } from '../../canvasData/persist/useCanvasPersist'
import { CARD_CONTEXT } from '../cards/cardContext'
import { useBoardFlow } from './flow/useBoardFlow'
import { useStageColumns } from './stages/useStageColumns'
import { useEditorBoard } from './useEditorBoard'
import type { EditorBoard } from './types'
import { useOpening } from './view/useOpening'

/** One open canvas, put together from its parts. */
export function useCanvasEditor(canvasId: number, element: EditorBoard['element']) {
  const persist = useCanvasPersist(canvasId)
  onScopeDispose(persist.dispose)
  const flow = useBoardFlow()
  const columns = useStageColumns()
  const board = useEditorBoard({ canvasId, persist, flow, columns, element })
  const title = ref('')
  const opening = useOpening(board, flow, (canvas) => {
    columns.init(canvas.scaffold_type, canvas.scaffold_layout)
    title.value = canvas.title
  })

  provide(CARD_CONTEXT, {
    board,
    hasHandles: () => board.activeTool.value === 'line',
    onStageResizeEnd: () => {},
    pocketDetails: () => new Map(),
  })

  return { flow, board, columns, title, ...opening, selectedLine: computed(() => '') }
}
