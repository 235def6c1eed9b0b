import { createHash } from 'node:crypto'

/** A call's name that every service takes back: some want nine letters and digits, no more and no less. */
export const callIdFrom = (text: string): string =>
  createHash('sha256').update(text).digest('hex').slice(0, 9)
