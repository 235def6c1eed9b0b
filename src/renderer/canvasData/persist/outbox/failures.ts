import { isCanvasNotFoundError } from '../../canvasRequest'
import type { CanvasRequestError } from '../../canvasRequest'

/** The backend has not said no: no answer, a sign-in that has run out, or trouble of its own. */
export function isPassing(error: unknown): boolean {
  const { status, code } = (error ?? {}) as Partial<CanvasRequestError>
  if (isCanvasNotFoundError(error)) return false
  return status === undefined ? code === undefined : status >= 500 || status === 429
}

const FIRST_RETRY_MS = 2_000
const LAST_RETRY_MS = 60_000

/** In growing intervals, until something has arrived. */
export function createRetries(retry: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let failures = 0
  return {
    later(): void {
      clearTimeout(timer)
      timer = setTimeout(retry, Math.min(LAST_RETRY_MS, FIRST_RETRY_MS * 2 ** failures++))
    },
    arrived: () => void (failures = 0),
    cancel: () => clearTimeout(timer),
  }
}
