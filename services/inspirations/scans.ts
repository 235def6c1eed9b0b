import { randomBytes } from 'node:crypto'
import type { ServiceContext } from '../context'

const LIFETIME_MS = 5 * 60 * 1000

interface Scan {
  expires: number
  /** Chosen by whoever confirmed. */
  collection?: string
  /** Exchanged for a token, once. */
  code?: string
  isUsed?: boolean
}

/** Codes to be scanned, from the moment when they are drawn until their token is fetched. */
export function createScans({ faults }: ServiceContext) {
  const scans = new Map<string, Scan>()

  function statusOf(scan: Scan | undefined): string {
    if (faults.current.scanStatus) return faults.current.scanStatus
    if (scan?.isUsed) return 'consumed'
    if (!scan || scan.expires < Date.now()) return 'expired'
    return scan.code ? 'success' : 'wait'
  }

  return {
    begin(): string {
      const state = randomBytes(12).toString('hex')
      scans.set(state, { expires: Date.now() + LIFETIME_MS })
      return state
    },
    check(state: string) {
      const Status = statusOf(scans.get(state))
      return { Status, ...(Status === 'success' && { Code: scans.get(state)!.code }) }
    },
    /** False when the code is no longer waiting. */
    confirm(state: string, collection: string): boolean {
      const scan = scans.get(state)
      if (!scan || statusOf(scan) !== 'wait') return false
      Object.assign(scan, { collection, code: randomBytes(16).toString('hex') })
      return true
    },
    /** The collection that a code opens. */
    redeem(code: string): string | undefined {
      const scan = [...scans.values()].find((one) => one.code && one.code === code && !one.isUsed)
      if (scan) scan.isUsed = true
      return scan?.collection
    },
  }
}
