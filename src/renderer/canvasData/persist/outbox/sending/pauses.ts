import type { OutboxContext } from '../context'

/** By then a request that nobody hears of any more was carried out, or never will be. */
const LATEST_ARRIVAL_MS = 60_000

/** The cards and lines about which nothing may go out for now, by their keys. */
export function createPauses(context: OutboxContext, onArrival: () => void) {
  const { changes } = context
  /** Requests about them are under way. */
  const busy = new Set<string>()
  /** They wait for another try. */
  const resting = new Set<string>()
  /** They wait for an edit that the backend may like better. */
  const refused = new Set<string>()

  return {
    busy,
    resting,
    refused,
    isFree: (key: string) => !busy.has(key) && !resting.has(key) && !refused.has(key),
    /** Made again meanwhile it would be there twice, and a newer edit would be overwritten. */
    awaitArrival(key: string): void {
      busy.add(key)
      const arrive = () => {
        if (context.isStopped) return
        busy.delete(key)
        changes.put('sent', key, undefined)
        onArrival()
      }
      const latest = changes.sent.get(key)! + LATEST_ARRIVAL_MS
      setTimeout(arrive, Math.min(LATEST_ARRIVAL_MS, latest - Date.now()))
    },
  }
}
