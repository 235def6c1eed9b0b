const ESCAPES_RE = /(?:%[\da-f]{2})+/gi

/** What an address spells with escapes. A "%" that escapes nothing stands for itself. */
export const decoded = (text: string): string =>
  text.replace(ESCAPES_RE, (escapes) => {
    try {
      return decodeURIComponent(escapes)
    } catch {
      return escapes
    }
  })
