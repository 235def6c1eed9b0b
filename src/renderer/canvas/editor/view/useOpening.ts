import { nextTick, onMounted, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRoute, useRouter } from 'vue-router'
import { wait } from '../../../../shared/wait'
import { isCanvasNotFoundError } from '../../../canvasData/canvasRequest'
import type { CanvasLoadResult } from '../../../canvasData/persist/types'
import { showToast } from '../../../ui'
import { nodeRectangle } from '../flow/nodeRectangle'
import type { BoardFlow } from '../flow/useBoardFlow'
import { useGradualDrawing } from '../flow/useGradualDrawing'
import { forgetCanvasEditor } from '../../editorMemory'
import { isColumn } from '../stages/columnNodes'
import type { EditorBoard } from '../types'
import { nearestFirst } from './nearestFirst'
import { startingPoint } from './startingPoint'

/** Until pictures and texts have taken their sizes. */
const SETTLING_MS = 500

/** Loads the canvas, and shows where its cards are. */
export function useOpening(
  board: EditorBoard,
  flow: BoardFlow,
  take: (canvas: CanvasLoadResult) => void,
  settled: (hasCover: boolean) => void,
) {
  const { t } = useI18n()
  const [route, router] = [useRoute(), useRouter()]
  const drawLater = useGradualDrawing(flow)
  const isReady = ref(false)
  /** Why the canvas isn't on the board. */
  const failure = ref('')

  async function centreView(): Promise<void> {
    const nodes = board.nodes.value
    if (!nodes.length) return
    // The columns of the stages are far wider than the view, and most of them are empty.
    const cards = nodes.filter((node) => !isColumn(node))
    const shown = (cards.length ? cards : nodes).map(nodeRectangle)
    const { x, y } = startingPoint(shown, flow.dimensions.value)
    await flow.setCenter(x, y, { zoom: 1 })
  }

  async function load(): Promise<boolean> {
    const canvas = await board.persist.loadCanvas()
    flow.setNodes(canvas.nodes)
    flow.setEdges(canvas.edges)
    take(canvas)
    board.isLoaded.value = true
    // At once: whatever is not said to come later is drawn with the next frame.
    void centreView()
    const outside = nearestFirst(board.nodes.value, flow).filter(({ distance }) => distance > 0)
    drawLater(outside.map(({ id }) => id))
    await nextTick()
    await wait(SETTLING_MS)
    await centreView()
    return canvas.has_thumbnail
  }

  /** Nothing that is done on a deleted canvas would stay. */
  function leaveForList(): void {
    showToast(t('chat.page.canvasNotFound'), 'warning')
    forgetCanvasEditor(board.canvasId)
    if (route.name === 'canvas-editor' && Number(route.params.id) === board.canvasId)
      void router.replace({ name: 'canvas' })
  }

  async function open(): Promise<void> {
    isReady.value = false
    failure.value = ''
    let hasCover = false
    try {
      hasCover = await load()
    } catch (error) {
      if (isCanvasNotFoundError(error)) return leaveForList()
      const { message } = error as Error
      console.error('[CanvasEditor] loadCanvas failed:', message)
      failure.value = t('canvas.errors.loadFailed', { msg: message })
      showToast(failure.value, 'error')
    } finally {
      isReady.value = true
      settled(hasCover)
    }
  }
  onMounted(open)

  return { isReady, failure, open }
}
