import { wait } from '../../../shared/wait'
import type { ChatSessionMeta } from '../../conversation/workspace/types'

/** The host restores only so many sessions at once. */
const BUSY = 'SESSION_BUSY'
const BUSY_RETRY_DELAYS_MS = [200, 400, 800]

function isSessionBusyError(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown }
  return code === BUSY || String(message ?? '').includes(BUSY)
}

/** Asks again, up to three times, while the host is busy and somebody still waits for the answer. */
export async function openSession(
  open: () => Promise<ChatSessionMeta>,
  isWanted: () => boolean,
): Promise<ChatSessionMeta> {
  for (const delay of BUSY_RETRY_DELAYS_MS) {
    try {
      return await open()
    } catch (error) {
      if (!isSessionBusyError(error) || !isWanted()) throw error
      await wait(delay)
      if (!isWanted()) throw error
    }
  }
  return open()
}
