import { randomInt } from 'node:crypto'

/** After so many wrong ones nobody gets in by trying. */
const MAX_GUESSES = 5
const LIFETIME_MS = 5 * 60 * 1000

/** Verification codes by account; each serves for one sign-in. */
export function createCodes() {
  const codes = new Map<string, { code: string; expires: number; guesses: number }>()
  return {
    issue(contact: string): string {
      const code = String(randomInt(100_000, 1_000_000))
      codes.set(contact, { code, expires: Date.now() + LIFETIME_MS, guesses: 0 })
      return code
    },
    redeem(contact: string, code: string): boolean {
      const known = codes.get(contact)
      if (!known || known.expires < Date.now()) return false
      if (known.code !== code) {
        if (++known.guesses === MAX_GUESSES) codes.delete(contact)
        return false
      }
      codes.delete(contact)
      return true
    },
  }
}
