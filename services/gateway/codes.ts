import { randomInt } from 'node:crypto'

const LIFETIME_MS = 5 * 60 * 1000

/** Verification codes by account; each serves for one sign-in. */
export function createCodes() {
  const codes = new Map<string, { code: string; expires: number }>()
  return {
    issue(contact: string): string {
      const code = String(randomInt(100_000, 1_000_000))
      codes.set(contact, { code, expires: Date.now() + LIFETIME_MS })
      return code
    },
    redeem(contact: string, code: string): boolean {
      const known = codes.get(contact)
      if (!known || known.code !== code || known.expires < Date.now()) return false
      codes.delete(contact)
      return true
    },
  }
}
