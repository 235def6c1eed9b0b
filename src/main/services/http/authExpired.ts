type AuthExpiredHandler = (source: string) => void

let handler: AuthExpiredHandler | undefined

/** One handler for the whole host; a later one replaces it. */
export function setAuthExpiredHandler(next: AuthExpiredHandler): void {
  handler = next
}

/** Called by whoever sees the backend refuse the user's token. */
export function markAuthExpired(source: string): void {
  try {
    handler?.(source)
  } catch (error) {
    console.warn('[authExpired] handler failed:', error)
  }
}
