import { getCurrentToken } from '../auth/signedIn'

type AuthExpiredHandler = (source: string) => void

let handler: AuthExpiredHandler | undefined

/** One handler for the whole host; a later one replaces it. */
export function setAuthExpiredHandler(next: AuthExpiredHandler): void {
  handler = next
}

/**
 * Called by whoever sees the backend refuse a token of the user. A late refusal of one that was
 * replaced meanwhile says nothing about the new sign-in.
 */
export function markAuthExpired(source: string, refusedToken: string): void {
  if (!refusedToken || refusedToken !== getCurrentToken()) return
  try {
    handler?.(source)
  } catch (error) {
    console.warn('[authExpired] handler failed:', error)
  }
}
