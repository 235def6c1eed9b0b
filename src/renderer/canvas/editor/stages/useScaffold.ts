import { useI18n } from 'vue-i18n'
import { SCAFFOLD_TYPE_DOUBLE_DIAMOND } from '../../../canvasData/stages/doubleDiamond'
import { reportBusiness } from '../../../reporting/bizTracker'
import { showToast } from '../../../ui'
import type { Rectangle } from '../flow/nodeRectangle'
import type { EditorBoard } from '../types'
import { columnNode, isColumn, STAGE_NODE_PREFIX } from './columnNodes'
import type { StageColumns } from './useStageColumns'

const LAYOUT_DELAY_MS = 400

/** Lays the stages of a design process over the board, and keeps their places stored. */
export function useScaffold(board: EditorBoard, columns: StageColumns) {
  const { t } = useI18n()
  const { canvasId, nodes, persist } = board
  const store = async (layout: string) =>
    board.isLoaded.value && persist.persistScaffold(SCAFFOLD_TYPE_DOUBLE_DIAMOND, layout)
  const log = ({ message }: Error) =>
    console.error('[CanvasEditor] persistScaffold failed:', message)

  const removeColumns = () => board.removeNodes(nodes.value.filter(isColumn).map(({ id }) => id))
  function drawColumns(): void {
    removeColumns()
    if (columns.isVisible.value) board.addNodes(columns.columns.value.map(columnNode))
  }

  /** Whoever switches them on wants to see them, wherever they lie. */
  function bringIntoView(): void {
    const view = board.element.value!.getBoundingClientRect()
    const from = board.toBoardPoint({ x: view.left, y: view.top })
    const to = board.toBoardPoint({ x: view.right, y: view.bottom })
    const rects = columns.columns.value.map(({ rect }) => rect)
    const isSeen = rects.some(
      ({ x, y, width, height }) =>
        x < to.x && x + width > from.x && y < to.y && y + height > from.y,
    )
    if (isSeen) return
    const zoom = board.getZoom()
    const x = view.left + (rects[0]!.x - from.x) * zoom
    const y = view.top + (rects[0]!.y - from.y) * zoom
    // As large as the view, which then begins with the first of them.
    board.showPlace(new DOMRect(x, y, view.width, view.height))
  }

  function joinStages(): void {
    for (const node of nodes.value) {
      const stage = isColumn(node) ? '' : columns.stageUnder(node)
      if (!stage || stage === node.data.stage) continue
      board.updateNodeData(node.id, { stage })
      persist.markNodeStageDirty(node.id, stage)
    }
  }

  function apply(): void {
    const scaffold = SCAFFOLD_TYPE_DOUBLE_DIAMOND
    reportBusiness({ name: 'canvas_scaffold_enable', canvas_id: String(canvasId), scaffold })
    const layout = columns.apply()
    drawColumns()
    bringIntoView()
    store(layout).catch((error: Error) => {
      log(error)
      showToast(t('canvas.errors.frameworkApplyFailed', { msg: error.message }), 'error')
    })
    joinStages()
  }

  /** Cards keep their stages either way. */
  function show(isShown: boolean): void {
    if (isShown) columns.show()
    else {
      columns.hide()
      board.deselect()
    }
    drawColumns()
    if (isShown) bringIntoView()
    store(columns.serializeLayout()).catch(log)
  }

  // Not given up with the editor: a change made just before leaving is stored too.
  let timer = 0
  function placeColumn(id: string, { x, y, width, height }: Rectangle): void {
    const layout = columns.updateColumns([
      {
        stage_key: id.slice(STAGE_NODE_PREFIX.length),
        x: Math.round(x),
        y: Math.round(y),
        width: Math.round(width),
        height: Math.round(height),
      },
    ])
    clearTimeout(timer)
    if (!board.isLoaded.value) return
    persist.markScaffoldDirty(SCAFFOLD_TYPE_DOUBLE_DIAMOND, layout)
    timer = window.setTimeout(() => store(columns.serializeLayout()).catch(log), LAYOUT_DELAY_MS)
  }

  return {
    drawColumns,
    apply,
    toggle(isOn: boolean): void {
      if (columns.isApplied.value) show(isOn)
      else if (isOn) apply()
    },
    placeColumn,
  }
}

export type Scaffold = ReturnType<typeof useScaffold>
