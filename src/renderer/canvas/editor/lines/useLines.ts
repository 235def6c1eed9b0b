import { ref, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import type { BoardEdge } from '../../../canvasData/board/types'
import { showToast } from '../../../ui'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard } from '../types'

/** Lines between cards: drawn, selected one at a time, and deleted. */
export function useLines({ persist, selectedNodes, findNode }: EditorBoard, flow: BoardFlow) {
  const { t } = useI18n()
  const selectedLine = ref('')
  const deselect = () => void (selectedLine.value = '')

  const store = (line: BoardEdge) =>
    persist
      .persistCreateEdge(line.id, line)
      .catch(({ message }: Error) =>
        console.error('[CanvasEditor] persistCreateEdge failed:', message),
      )

  flow.onConnect(({ sourceHandle = null, targetHandle = null, ...ends }) => {
    // A card may have got its stored id while the line was being drawn.
    const [source, target] = [ends.source, ends.target].map((id) => findNode(id)?.id ?? id) as [
      string,
      string,
    ]
    const isKnown = flow.edges.value.some(
      (edge) =>
        edge.source === source &&
        edge.target === target &&
        edge.sourceHandle === sourceHandle &&
        edge.targetHandle === targetHandle,
    )
    if (source === target || isKnown) return
    const id = `e-${source}-${target}-${Date.now()}`
    const type = 'default' as const
    const line: BoardEdge = {
      id,
      source,
      target,
      sourceHandle,
      targetHandle,
      type,
      animated: false,
    }
    flow.addEdges([line])
    store(line)
  })

  persist.onRevived((id) => {
    const card = findNode(id)?.id
    for (const edge of flow.edges.value)
      if (edge.source === card || edge.target === card) store(edge as BoardEdge)
  })

  flow.onEdgeClick(({ edge }) => {
    flow.removeSelectedElements()
    selectedLine.value = edge.id
  })
  flow.onPaneClick(deselect)
  watch(
    () => selectedNodes.value.length > 0,
    (isSelected) => isSelected && deselect(),
  )

  return {
    selectedLine,
    deselect,
    deleteSelected(): void {
      const id = selectedLine.value
      // It may have gone with one of its cards.
      if (flow.findEdge(id)) {
        flow.removeEdges(id)
        persist
          .persistDeleteEdge(id)
          .catch(({ message: msg }: Error) =>
            showToast(t('canvas.errors.edgeDeleteFailed', { msg }), 'error'),
          )
      }
      deselect()
    },
  }
}
