import { log } from '../text/hostLog'

declare global {
  interface Window {
    /** Set by hand in the developer tools to follow who reads and writes what. */
    __qfDiagUserScope?: boolean | null
  }
}

export function diagnose(label: string, payload: object): void {
  if (!window.__qfDiagUserScope) return
  log(`[UserStorage:DIAG] ${label} ${JSON.stringify(payload)}`)
}

/** How much a value holds, without telling what. */
export function sizeOf(value: unknown): object {
  if (Array.isArray(value)) return { len: value.length }
  return value && typeof value === 'object' ? { keys: Object.keys(value).length } : {}
}
