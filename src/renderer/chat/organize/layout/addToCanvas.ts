import { mayBeDeleted } from '../../../canvasData/canvasRequest'
import {
  createCanvasProject,
  getCanvasDetail,
  listCanvasProjects,
} from '../../../canvasData/canvasRequests'
import type { CanvasPlan } from '../plan/canvasPlan'
import { layoutCanvasPlan } from './layoutCanvasPlan'
import { findCreated, renderPlanToCanvas } from './renderPlanToCanvas'
import type { CanvasDetail } from '../../../canvasData/records'
import { getMappedCanvasId, removeMapping, setMappedCanvasId } from '../canvasMapping'
import { forgetRun, rememberRun } from '../openRuns'
import type { OrganizeRun, PlanTarget } from '../openRuns'

/** Between what lies on a canvas and what is added below it. */
const APPEND_GAP_Y = 160
/** Many cards are as high as their content, which only a board that is open knows. */
const UNKNOWN_HEIGHT = 400

/** Null for a canvas that was deleted. */
async function loadCanvas(canvasId: number): Promise<CanvasDetail | null> {
  try {
    return await getCanvasDetail(canvasId)
  } catch (error) {
    if (mayBeDeleted(error)) return null
    throw error
  }
}

/** The conversation's canvas with its cards; null when there is none, or it was deleted. */
async function loadMappedCanvas(taskId: string): Promise<[number, CanvasDetail] | null> {
  const canvasId = getMappedCanvasId(taskId)
  const canvas = canvasId && (await loadCanvas(canvasId))
  return canvas ? [canvasId, canvas] : null
}

/** True when the conversation's canvas was deleted elsewhere: then it counts as never organised. */
export async function ensureMappedCanvasAlive(taskId: string): Promise<boolean> {
  const canvasId = getMappedCanvasId(taskId)
  const canvas = await loadMappedCanvas(taskId).catch(() => undefined)
  const isGone = canvasId !== null && canvas === null
  if (isGone) {
    removeMapping(taskId)
    await forgetRun(taskId)
  }
  return isGone
}

/** A new canvas, or the empty one whose creation an interrupted run has never heard of. */
async function createCanvas(taskId: string, title: string, run: OrganizeRun): Promise<number> {
  const { list } = run.isCreating ? await listCanvasProjects() : { list: [] }
  for (const { id } of list.filter((project) => project.title === title))
    if ((await getCanvasDetail(Number(id))).nodes.length === 0) return Number(id)
  await rememberRun(taskId, { ...run, isCreating: true })
  return Number((await createCanvasProject(title)).id)
}

/** Below all that lies on a canvas. */
function freeTop({ nodes }: CanvasDetail): number {
  const bottoms = nodes.map(({ position_y = 0, height }) => position_y + (height || UNKNOWN_HEIGHT))
  const bottom = Math.max(0, ...bottoms)
  return bottom > 0 ? bottom + APPEND_GAP_Y : 0
}

async function chooseTarget(taskId: string, title: string, run: OrganizeRun): Promise<PlanTarget> {
  const [canvasId, canvas] = (await loadMappedCanvas(taskId)) ?? []
  return canvasId && canvas
    ? { canvasId, top: freeTop(canvas), incremental: true }
    : { canvasId: await createCanvas(taskId, title, run), top: 0, incremental: false }
}

/** Lays a plan out below what the conversation's canvas holds, or on a new one; also what an earlier try has left to do. */
export async function addToCanvas(taskId: string, plan: CanvasPlan, run: OrganizeRun) {
  const left = run.target && (await loadCanvas(run.target.canvasId))
  const target = left ? run.target! : await chooseTarget(taskId, plan.fileName, run)
  let layout = layoutCanvasPlan(plan, target.top)
  // Since then the user may have put other cards there.
  if (left && !findCreated(layout, left)) {
    target.top = freeTop(left)
    layout = layoutCanvasPlan(plan, target.top)
  }
  await rememberRun(taskId, { ...run, target })
  const { canvasId, incremental } = target
  const counts = await renderPlanToCanvas(canvasId, layout, left ?? undefined)
  setMappedCanvasId(taskId, canvasId)
  return { canvasId, incremental, ...counts }
}
