import { isCanvasNotFoundError } from '../../../canvasData/canvasRequest'
import { createCanvasProject, getCanvasDetail } from '../../../canvasData/canvasRequests'
import type { CanvasPlan } from '../../../canvasData/plan/canvasPlan'
import { layoutCanvasPlan } from '../../../canvasData/plan/layoutCanvasPlan'
import { renderPlanToCanvas } from '../../../canvasData/plan/renderPlanToCanvas'
import type { CanvasDetail } from '../../../canvasData/records'
import { getMappedCanvasId, removeMapping, setMappedCanvasId } from '../canvasMapping'

/** Between what lies on a canvas and what is added below it. */
const APPEND_GAP_Y = 160

/** The conversation's canvas with its cards; null when there is none, or it was deleted. */
async function loadMappedCanvas(taskId: string): Promise<[number, CanvasDetail] | null> {
  const canvasId = getMappedCanvasId(taskId)
  if (!canvasId) return null
  try {
    return [canvasId, await getCanvasDetail(canvasId)]
  } catch (error) {
    if (isCanvasNotFoundError(error)) return null
    throw error
  }
}

/** True when the conversation's canvas was deleted elsewhere: then it counts as never organised. */
export async function ensureMappedCanvasAlive(taskId: string): Promise<boolean> {
  const canvasId = getMappedCanvasId(taskId)
  const canvas = await loadMappedCanvas(taskId).catch(() => undefined)
  const isGone = canvasId !== null && canvas === null
  if (isGone) removeMapping(taskId)
  return isGone
}

/** Lays a plan out below what the conversation's canvas holds, or on a new one. */
export async function addToCanvas(taskId: string, plan: CanvasPlan) {
  const canvas = await loadMappedCanvas(taskId)
  if (canvas) {
    const [canvasId, { nodes = [] }] = canvas
    const bottoms = nodes.map(({ position_y = 0, height = 0 }) => position_y + height)
    const bottom = Math.max(0, ...bottoms)
    const layout = layoutCanvasPlan(plan, bottom > 0 ? bottom + APPEND_GAP_Y : 0)
    return { canvasId, incremental: true, ...(await renderPlanToCanvas(canvasId, layout)) }
  }
  const canvasId = Number((await createCanvasProject(plan.fileName)).id)
  const counts = await renderPlanToCanvas(canvasId, layoutCanvasPlan(plan))
  // A half-finished canvas is not gone on with.
  setMappedCanvasId(taskId, canvasId)
  return { canvasId, incremental: false, ...counts }
}
