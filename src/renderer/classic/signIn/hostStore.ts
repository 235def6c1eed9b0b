/** The host's copies are written behind the page's back: nobody waits, and a lost write is repaired at the next start. */
export const hostStore = {
  keep(key: string, value: unknown): void {
    window.api?.authStoreSet?.(key, value).catch(() => {})
  },
  forget(key: string): void {
    window.api?.authStoreRemove?.(key).catch(() => {})
  },
}
