import { isLastingRefusal, mayPass } from '../../../../../shared/http'
import { getCanvasDetail } from '../../../canvasRequests'
import { isCanvasNotFoundError } from '../../../canvasRequest'
import type { CanvasRequestError } from '../../../canvasRequest'

/** Only the backend's own word is final: networks and gateways show pages of theirs for a while. */
const isRefusal = ({ status, code, isRefused }: CanvasRequestError) =>
  isRefused ||
  (code !== undefined && !mayPass(code) && (status === undefined || isLastingRefusal(status)))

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
