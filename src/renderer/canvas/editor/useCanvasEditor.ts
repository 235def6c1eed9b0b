import { onScopeDispose, provide, ref } from 'vue'
import type { Ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useCanvasPersist } from '../../canvasData/persist/useCanvasPersist'
import type { PocketHandle } from '../../pocket/types'
import { CARD_CONTEXT } from '../cards/cardContext'
import { useMaterials } from '../materials/useMaterials'
import { useDeletion } from './deletion/useDeletion'
import { useBoardFlow } from './flow/useBoardFlow'
import { useBoardKeys } from './keys/useBoardKeys'
import { useCovers } from './life/useCovers'
import { useLeaving } from './life/useLeaving'
import { useShown } from './life/useShown'
import { useHandles } from './lines/useHandles'
import { useLines } from './lines/useLines'
import { reportDelays } from './reportDelays'
import { useChatStages } from './stages/useChatStages'
import { useAddingBox } from './selection/useAddingBox'
import { useClickedCard } from './selection/useClickedCard'
import { useDragging } from './stages/useDragging'
import { useScaffold } from './stages/useScaffold'
import { useStageColumns } from './stages/useStageColumns'
import type { EditorBoard } from './types'
import { useEditorBoard } from './useEditorBoard'
import { nearestFirst } from './view/nearestFirst'
import { useFocusInView } from './view/useFocusInView'
import { useOpening } from './view/useOpening'

/** One open canvas, put together from its parts. */
export function useCanvasEditor(
  canvasId: number,
  element: EditorBoard['element'],
  pocket: Readonly<Ref<PocketHandle | null>>,
) {
  const { t } = useI18n()
  const persist = useCanvasPersist(canvasId)
  onScopeDispose(persist.dispose)
  reportDelays(persist)

  const flow = useBoardFlow()
  const columns = useStageColumns()
  const board = useEditorBoard({ canvasId, persist, flow, columns, element })
  persist.onStored((temporaryId, { id }) => board.replaceNodeId(temporaryId, id))

  const scaffold = useScaffold(board, columns)
  const { moveSelected } = useDragging(board, flow, columns, scaffold)
  useChatStages(board, flow)
  useClickedCard(board, flow)
  useAddingBox(board, flow)
  useFocusInView(board)
  const lines = useLines(board, flow)
  const deletion = useDeletion(board)

  const title = ref(t('canvas.editor.untitled'))
  const isShown = useShown()
  const opening = useOpening(
    board,
    flow,
    (canvas) => {
      title.value = canvas.title
      columns.init(canvas.scaffold_type, canvas.scaffold_layout)
      scaffold.drawColumns()
    },
    (hasCover) => covers.captureFirst(hasCover),
  )
  const covers = useCovers(board, isShown)
  const materials = useMaterials(board, pocket, { isShown, isReady: opening.isReady })

  useBoardKeys(board, flow, isShown, {
    move: moveSelected,
    remove() {
      void deletion.deleteSelected()
      lines.deleteSelected()
    },
    selectAll: () =>
      flow.addSelectedNodes(flow.nodes.value.filter(({ type }) => type !== 'container')),
    deselect() {
      flow.removeSelectedElements()
      lines.deselect()
    },
  })

  provide(CARD_CONTEXT, {
    board,
    hasHandles: useHandles(board, () => nearestFirst(board.nodes.value, flow).map(({ id }) => id)),
    onStageResizeEnd: scaffold.placeColumn,
    pocketDetails: materials.pocketDetails,
  })

  return {
    flow,
    board,
    columns,
    scaffold,
    lines,
    deletion,
    materials,
    title,
    opening,
    isShown,
    leaving: useLeaving(board, isShown),
    /** A canvas that could not be read keeps its stored name. */
    rename(name: string): void {
      if (name === title.value) return
      title.value = name
      if (board.isLoaded.value) persist.markTitleDirty(name)
    },
  }
}
