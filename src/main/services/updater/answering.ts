/*
 * Runs one step of the update and turns whatever it throws into a logged failure result.
 */
import type { UpdateFailure } from '../../../shared/update'
import { hostLog } from '../log/hostLog'

/** Failures reach the page as results. */
export async function answering<T>(
  what: string,
  run: () => Promise<T>,
): Promise<T | UpdateFailure> {
  try {
    // Without the await a rejection would leave this function before the catch could see it.
    return await run()
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Update] ${what}失败:`, message)
    return { success: false, error: message }
  }
}
