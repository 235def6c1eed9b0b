import { nextTick, onMounted, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { CanvasLoadResult } from '../../../canvasData/persist/types'
import { showToast } from '../../../ui'
import { centreOf, nodeRectangle, unite } from '../flow/nodeRectangle'
import type { BoardFlow } from '../flow/useBoardFlow'
import { useGradualDrawing } from '../flow/useGradualDrawing'
import type { EditorBoard } from '../types'

/** Until pictures and texts have taken their sizes. */
const SETTLING_MS = 500

/** Loads the canvas once, and shows its middle. */
export function useOpening(
  board: EditorBoard,
  flow: BoardFlow,
  take: (canvas: CanvasLoadResult) => void,
) {
  const { t } = useI18n()
  const drawLater = useGradualDrawing(flow)
  const isReady = ref(false)
  /** What it holds may be stored over only then. */
  const isLoaded = ref(false)

  async function centreView(): Promise<void> {
    if (!board.nodes.value.length) return
    const { x, y } = centreOf(unite(board.nodes.value.map(nodeRectangle)))
    await flow.setCenter(x, y, { zoom: 1 })
  }

  /** What the view shows comes first, then whatever is nearest to it. */
  function drawNearestFirst(): void {
    const { x, y, zoom } = flow.viewport.value
    const { width, height } = flow.dimensions.value
    const middle = { x: (width / 2 - x) / zoom, y: (height / 2 - y) / zoom }
    const distances = board.nodes.value.map((node) => {
      const centre = centreOf(nodeRectangle(node))
      const [dx, dy] = [Math.abs(centre.x - middle.x), Math.abs(centre.y - middle.y)]
      const isInView = dx < width / zoom / 2 + 200 && dy < height / zoom / 2 + 200
      return { id: node.id, distance: isInView ? 0 : Math.hypot(dx, dy) }
    })
    const outside = distances.filter(({ distance }) => distance > 0)
    drawLater(outside.sort((a, b) => a.distance - b.distance).map(({ id }) => id))
  }

  async function load(): Promise<void> {
    const canvas = await board.persist.loadCanvas()
    flow.setNodes(canvas.nodes)
    flow.setEdges(canvas.edges)
    take(canvas)
    isLoaded.value = true
    await centreView()
    drawNearestFirst()
    await nextTick()
    await new Promise((resolve) => setTimeout(resolve, SETTLING_MS))
    await centreView()
  }

  onMounted(async () => {
    try {
      await load()
    } catch (error) {
      const { message } = error as Error
      console.error('[CanvasEditor] loadCanvas failed:', message)
      showToast(t('canvas.errors.loadFailed', { msg: message }), 'error')
    } finally {
      isReady.value = true
    }
  })

  return { isReady, isLoaded }
}
