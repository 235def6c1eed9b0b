/** Storage that may be missing or full: reads then find nothing, and writes are skipped. */
const createStore = (storage: () => Storage) => ({
  read(key: string): string | null {
    try {
      return storage().getItem(key)
    } catch {
      return null
    }
  },
  /** Null for what is absent and for text that is no JSON. */
  readJson<T>(key: string): T | null {
    try {
      return JSON.parse(storage().getItem(key) ?? 'null') as T | null
    } catch {
      return null
    }
  },
  write(key: string, text: string): void {
    try {
      storage().setItem(key, text)
    } catch {}
  },
  keys(prefix: string): string[] {
    try {
      return Object.keys(storage()).filter((key) => key.startsWith(prefix))
    } catch {
      return []
    }
  },
  remove(...keys: string[]): void {
    try {
      for (const key of keys) storage().removeItem(key)
    } catch {}
  },
})

export const pageStore = createStore(() => localStorage)
/** Ends with the window. */
export const windowStore = createStore(() => sessionStorage)
