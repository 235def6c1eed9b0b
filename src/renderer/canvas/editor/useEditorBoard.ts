import { computed, ref, shallowRef } from 'vue'
import type { Ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { BoardEdge, BoardNode } from '../../canvasData/board/types'
import type { CanvasPersist } from '../../canvasData/persist/types'
import { showToast } from '../../ui'
import type { BoardFlow } from './flow/useBoardFlow'
import { useNodeIds } from './flow/useNodeIds'
import { isColumn } from './stages/columnNodes'
import { belongsToStage } from './stages/belongsToStage'
import type { StageColumns } from './stages/useStageColumns'
import type { EditorBoard } from './types'
import { createShowPlace } from './view/showPlace'

const MAX_CARDS = 200

export interface BoardParts {
  canvasId: number
  persist: CanvasPersist
  flow: BoardFlow
  columns: StageColumns
  element: EditorBoard['element']
}

export function useEditorBoard({
  canvasId,
  persist,
  flow,
  columns,
  element,
}: BoardParts): EditorBoard {
  const { t } = useI18n()
  // The library keeps each card's and line's own record, with what it measures beside it.
  const nodes = flow.nodes as unknown as Ref<BoardNode[]>
  const edges = flow.edges as unknown as Ref<BoardEdge[]>
  const { cardInUse, findNode, replaceNodeId } = useNodeIds(flow)

  const getCardCount = () => nodes.value.filter((node) => !isColumn(node)).length

  return {
    canvasId,
    persist,
    isLoaded: ref(false),
    nodes,
    edges,
    selectedNodes: computed(() => nodes.value.filter(({ selected }) => selected)),
    activeTool: ref('select'),

    findNode: (id) => findNode(id) as unknown as BoardNode | undefined,
    addNodes: (added) => flow.addNodes(added),
    deselect: () => flow.removeSelectedElements(),
    removeNodes: (ids) => flow.removeNodes(ids.flatMap((id) => findNode(id) ?? [])),
    replaceNodeId,
    updateNodeData(id, data) {
      const node = findNode(id)
      if (!node) return
      Object.assign(node.data, data)
      if (data.width) node.style = { ...node.style, width: `${data.width}px` }
    },
    moveNode(id, position) {
      const node = findNode(id)
      if (node) node.position = { ...position }
    },
    cardInUse,

    getCardCount,
    canAddCards(count = 1) {
      const isRoom = getCardCount() + count <= MAX_CARDS
      if (!isRoom) showToast(t('canvas.editor.stageLimit'), 'warning')
      return isRoom
    },
    computeStageForPosition: (x, y, width, height) =>
      columns.stageUnder({ position: { x, y }, data: { width, height } }),
    hitStage: columns.hitStage,
    getStageMaterials: (stageKey) =>
      nodes.value.filter((node) => !isColumn(node) && belongsToStage(node, stageKey, columns)),

    toBoardPoint: (screen) => flow.screenToFlowCoordinate(screen),
    getZoom: () => flow.viewport.value.zoom,
    showPlace: createShowPlace(element, flow),
    element,

    chatPanel: shallowRef(null),
    isChatShown: ref(true),
  }
}
