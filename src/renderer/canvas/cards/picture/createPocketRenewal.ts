/*
 * Fetches another address for a picture whose current one has failed, waiting longer before each
 * request. The count of attempts and the tried addresses last until a reset, and a flag lets one
 * request run at a time. Failures end in undefined, not in a rejection.
 */
import { wait } from '../../../../shared/wait'
import { getInspirationImageDetail } from '../../../pocket/backend/inspirationImages'

const MAX_RENEW_ATTEMPTS = 3
/**
 * Read by the count before it goes up, so a larger MAX_RENEW_ATTEMPTS needs more entries here.
 */
const RENEW_BACKOFF_MS = [400, 1200, 3000]

const warn = (imageId: number, attempts: number, what: string) =>
  console.warn(
    `[ImageNode] 灵感图续签${what.replace('#', `image_id=${imageId} attempts=${attempts}`)}`,
  )

/** Asks the pocket for newer addresses of a picture that doesn't load, a few times at most. */
export function createPocketRenewal() {
  let attempts = 0
  let isRunning = false
  const tried = new Set<string>()

  async function ask(imageId: number, current: string): Promise<string | undefined> {
    await wait(RENEW_BACKOFF_MS[attempts])
    attempts++
    try {
      const address = (await getInspirationImageDetail(imageId))?.image_url
      if (!address || address === current || tried.has(address)) {
        warn(imageId, attempts, '未拿到可用新 URL #')
        return undefined
      }
      // Remembered once it is replaced, so that the card isn't sent back and forth between two
      // addresses that fail.
      tried.add(current)
      return address
    } catch (error) {
      warn(imageId, attempts, `失败 #: ${(error as Error).message}`)
      return undefined
    }
  }

  return {
    async renew(imageId: number, current: string): Promise<string | undefined> {
      // A call during a running one costs no attempt.
      if (isRunning) return undefined
      if (attempts >= MAX_RENEW_ATTEMPTS) {
        warn(imageId, attempts, '已达上限 #，停止重试')
        return undefined
      }
      isRunning = true
      return ask(imageId, current).finally(() => (isRunning = false))
    },
    /** Once a picture has come. */
    reset(): void {
      attempts = 0
      tried.clear()
    },
  }
}
