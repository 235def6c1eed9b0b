import type { Session } from '../browser/connection'

const PROBE_EVERY_MS = 15_000
const PATIENCE_MS = 10_000

/** Asks the page for a sign of life now and then; reports once for each hang. */
export function watchHangs(session: Session, isAlive: () => boolean, report: () => void): void {
  const probe = async () => {
    if (!isAlive()) return clearInterval(timer)
    const patience = setTimeout(report, PATIENCE_MS)
    patience.unref()
    await session.send('Runtime.evaluate', { expression: '0' }).catch(() => {})
    clearTimeout(patience)
  }
  let isProbing = false
  const timer = setInterval(() => {
    if (isProbing) return
    isProbing = true
    void probe().finally(() => (isProbing = false))
  }, PROBE_EVERY_MS)
  timer.unref()
}
