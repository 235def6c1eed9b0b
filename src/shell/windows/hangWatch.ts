import type { Session } from '../browser/connection'

const PROBE_EVERY_MS = 15_000
const PATIENCE_MS = 10_000

/** Asks the page for a sign of life now and then; reports once for each hang. */
export function watchHangs(session: Session, report: () => void): void {
  let hasCrashed = false
  let isProbing = false
  // A crashed page answers nothing either, but that has been told.
  session.on('Inspector.targetCrashed', () => void (hasCrashed = true))
  session.on('Inspector.targetReloadedAfterCrash', () => void (hasCrashed = false))

  async function probe(): Promise<void> {
    if (isProbing || hasCrashed) return
    isProbing = true
    const patience = setTimeout(() => hasCrashed || report(), PATIENCE_MS)
    patience.unref()
    // It fails at once when the page has gone.
    const isThere = await session.send('Runtime.evaluate', { expression: '0' }).catch(() => false)
    clearTimeout(patience)
    isProbing = false
    if (!isThere) clearInterval(timer)
  }
  const timer = setInterval(() => void probe(), PROBE_EVERY_MS)
  timer.unref()
}
