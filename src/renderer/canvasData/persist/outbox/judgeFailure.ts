import { getCanvasDetail } from '../../canvasRequests'
import { isCanvasNotFoundError } from '../../canvasRequest'
import type { CanvasRequestError } from '../../canvasRequest'

/** Such a reply may be another one later. */
const PASSING = new Set([401, 408, 425, 429])

const isRefusal = ({ status, code }: CanvasRequestError) =>
  status === undefined ? code !== undefined : status >= 400 && status < 500 && !PASSING.has(status)

/** Whether a change is refused, has to wait, or has lost its canvas. */
export async function judgeFailure(
  canvasId: number,
  error: unknown,
): Promise<'refused' | 'delayed' | 'gone'> {
  if (!isCanvasNotFoundError(error)) return isRefusal(error as Error) ? 'refused' : 'delayed'
  // What wasn't found may be a card alone, and everything that waits depends on this.
  try {
    await getCanvasDetail(canvasId)
    return 'refused'
  } catch (reason) {
    return isCanvasNotFoundError(reason) ? 'gone' : 'delayed'
  }
}
