type AuthExpiredHandler = (source: string, refusedToken: string) => void

let handler: AuthExpiredHandler | undefined

/** One handler for the whole host; a later one replaces it. */
export function setAuthExpiredHandler(next: AuthExpiredHandler): void {
  handler = next
}

/** Called by whoever sees the backend refuse a token of the user. */
export function markAuthExpired(source: string, refusedToken: string): void {
  if (!refusedToken) return
  try {
    handler?.(source, refusedToken)
  } catch (error) {
    console.warn('[authExpired] handler failed:', error)
  }
}
