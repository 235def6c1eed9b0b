import { setTimeout as wait } from 'node:timers/promises'

/** Somebody has a file open, as virus scanners do for a moment. */
const BUSY_CODES = ['EPERM', 'EBUSY', 'ENOTEMPTY', 'EACCES']
const RETRY_DELAYS_MS = [100, 300, 600]

export const fsErrorCode = (error: unknown): string =>
  String((error as NodeJS.ErrnoException | undefined)?.code ?? '')

export const isBusy = (error: unknown) => BUSY_CODES.includes(fsErrorCode(error))

export async function retryWhileBusy<T>(
  attempt: () => Promise<T>,
  onRetry: (waitMs: number, code: string) => void = () => {},
): Promise<T> {
  for (const delay of RETRY_DELAYS_MS)
    try {
      return await attempt()
    } catch (error) {
      if (!isBusy(error)) throw error
      onRetry(delay, fsErrorCode(error))
      await wait(delay)
    }
  return attempt()
}
