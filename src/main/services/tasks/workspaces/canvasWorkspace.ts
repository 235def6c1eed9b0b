/*
 * Removes the local folder of one deleted canvas and ends the two sessions that may still work in
 * it. The id is checked first because it becomes part of the folder path and of both session keys.
 * removeWorkspace does the rest, and a refusal comes back as a result with its reason.
 */
import type { WorkspaceRemoveResult } from '../../../../shared/hostServices'
import { getShell } from '../../../../shell'
import { hostLog } from '../../log/hostLog'
import { resolveCanvasRoot, resolveCanvasWorkspace } from '../sessionWorkspace'
import { kept, removeWorkspace } from './removeWorkspace'

/**
 * Zero, negatives, fractions, NaN and numeric strings such as "12" fail; 12 passes and gives the
 * keys canvas-12 and canvas-ai-12.
 */
const isValidCanvasId = (id: unknown): id is number => Number.isSafeInteger(id) && Number(id) > 0

/** Once a canvas is deleted, what its agent made on this machine goes too. */
export async function removeCanvasLocalWorkspace(request: {
  canvasId?: number
}): Promise<WorkspaceRemoveResult> {
  const canvasId = request?.canvasId
  if (!isValidCanvasId(canvasId)) return kept(`非法的画布 id：${canvasId}`)
  const { userData } = getShell().paths
  const result = await removeWorkspace({
    root: resolveCanvasRoot(userData),
    target: resolveCanvasWorkspace(userData, canvasId),
    sessionKeys: [`canvas-${canvasId}`, `canvas-ai-${canvasId}`],
    missing: '本地工作目录不存在',
  })
  hostLog.info(`[canvasLocalCleanup] canvas=${canvasId}`, result)
  return result
}
