import type { SearchConfig } from '../webSearch'

/** What the program and its two plug-ins in the runtime say to each other over the child's channel. */
export interface CredentialMessages {
  fromChild:
    | { type: 'corvale:credentials:ready' }
    | { type: 'corvale:credentials:ack'; id: string; ok: boolean }
  toChild: { type: 'corvale:credentials'; id: string; values: Record<string, string> }
}

export interface SearchMessages {
  fromChild:
    | { type: 'corvale:search-config:ready' }
    | { type: 'corvale:search-config:request' }
    | { type: 'corvale:search-config:ack'; id: string; ok: boolean }
  toChild: { type: 'corvale:search-config'; id: string; config: SearchConfig }
}
