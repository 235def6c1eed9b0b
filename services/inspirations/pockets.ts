import { randomBytes } from 'node:crypto'
import type { ServiceContext } from '../context'
import type { InBoth } from '../experts/sampleExpert'
import { createStore } from '../store'

/** Whose pictures a pocket can show: whoever tries it out chooses one in place of a phone's account. */
export const COLLECTIONS: Record<string, { name: InBoth; language?: 0 | 1 }> = {
  chinese: { name: ['四十张灵感（中文）', 'Forty pictures, described in Chinese'], language: 0 },
  english: { name: ['四十张灵感（英文）', 'Forty pictures, described in English'], language: 1 },
  empty: { name: ['一个空的收藏', 'An empty collection'] },
}

/** Tokens that open a collection. They are no sign-in: what belongs to the user's account stays closed. */
export function createPockets({ dataDir, faults }: ServiceContext) {
  const store = createStore(dataDir, 'pockets', { tokens: {} as Record<string, string> })
  return {
    issueToken(collection: string): string {
      const token = `pocket-${randomBytes(24).toString('hex')}`
      store.change(({ tokens }) => (tokens[token] = collection))
      return token
    },
    collectionOf(token = '') {
      if (faults.current.refusePocketToken) return undefined
      return COLLECTIONS[store.get().tokens[token] ?? '']
    },
  }
}

export type Pockets = ReturnType<typeof createPockets>
