/*
 * Keeps the programs that have registered, the short-lived codes and the access tokens of the
 * knowledge base. A program registers first, gets a code once the user agrees, and redeems it for
 * a token that `mayRead` then checks. Clients and tokens go through the store, whereas codes live
 * in memory and are gone after a restart.
 */
import { createHash, randomBytes, randomUUID } from 'node:crypto'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

const CODE_MS = 60_000
/**
 * In seconds, unlike `CODE_MS`, because this number is also told to the client: 30 days are
 * 2,592,000.
 */
const TOKEN_SECONDS = 30 * 24 * 3_600

interface Client {
  name: string
  redirectUris: string[]
}

interface KnowledgeData {
  clients: Record<string, Client>
  tokens: Record<string, { clientId: string; company: string; expiresAt: number }>
}

/** What the user is asked to allow. */
export interface AccessRequest {
  clientId: string
  redirectUri: string
  codeChallenge: string
  company: string
}

/**
 * The same form as an S256 challenge, base64url without padding, so the two can be compared as
 * strings.
 */
const challengeOf = (verifier: string) => createHash('sha256').update(verifier).digest('base64url')

/** Who may read the knowledge base. */
export function createGrants({ dataDir }: ServiceContext) {
  const store = createStore<KnowledgeData>(dataDir, 'knowledge', { clients: {}, tokens: {} })
  const codes = new Map<string, AccessRequest & { expiresAt: number }>()

  return {
    register(client: Client): string {
      const id = randomUUID()
      store.change(({ clients }) => (clients[id] = client))
      return id
    },
    clientOf: (id: string): Client | undefined => store.get().clients[id],

    issueCode(request: AccessRequest): string {
      const code = randomBytes(24).toString('base64url')
      codes.set(code, { ...request, expiresAt: Date.now() + CODE_MS })
      return code
    },

    /** A code serves once, also when the rest of the request is wrong. */
    redeem(code: string, given: { clientId: string; redirectUri: string; verifier: string }) {
      const granted = codes.get(code)
      codes.delete(code)
      // The client, the address and the verifier must all match what the code was issued for, and
      // its minute must not be over.
      const isRight =
        granted !== undefined &&
        granted.expiresAt > Date.now() &&
        granted.clientId === given.clientId &&
        granted.redirectUri === given.redirectUri &&
        granted.codeChallenge === challengeOf(given.verifier)
      if (!isRight) return undefined
      const token = randomBytes(32).toString('base64url')
      const { clientId, company } = granted
      const expiresAt = Date.now() + TOKEN_SECONDS * 1000
      store.change(({ tokens }) => (tokens[token] = { clientId, company, expiresAt }))
      return { token, seconds: TOKEN_SECONDS }
    },

    revoke: (token: string, clientId: string) =>
      store.change(({ tokens }) => {
        // A token of another client is left alone, and an unknown one changes nothing.
        if (tokens[token]?.clientId === clientId) delete tokens[token]
      }),
    // An unknown token counts as expired at 0, which lies before any current time.
    mayRead: (token: string): boolean => (store.get().tokens[token]?.expiresAt ?? 0) > Date.now(),
  }
}

export type Grants = ReturnType<typeof createGrants>
