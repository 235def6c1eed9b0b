/** Page storage that may be missing or full: reads then find nothing, and writes are skipped. */
export const pageStore = {
  read(key: string): string | null {
    try {
      return localStorage.getItem(key)
    } catch {
      return null
    }
  },
  /** Null for what is absent and for text that is no JSON. */
  readJson<T>(key: string): T | null {
    try {
      return JSON.parse(localStorage.getItem(key) ?? 'null') as T | null
    } catch {
      return null
    }
  },
  write(key: string, text: string): void {
    try {
      localStorage.setItem(key, text)
    } catch {}
  },
  keys(prefix: string): string[] {
    try {
      return Object.keys(localStorage).filter((key) => key.startsWith(prefix))
    } catch {
      return []
    }
  },
  remove(...keys: string[]): void {
    try {
      for (const key of keys) localStorage.removeItem(key)
    } catch {}
  },
}
