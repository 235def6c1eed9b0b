/** What a page's scripts and the host tell each other. */
export type PageMessage =
  /** The document has begun; its port is there. */
  | { kind: 'ready' }
  /** Something of the page is on the screen. */
  | { kind: 'painted' }
  | { kind: 'invoke'; id: number; channel: string; args: unknown[] }
  | { kind: 'send'; channel: string; args: unknown[] }
  /** Asks for the local paths of the files that the page keeps under this id. */
  | { kind: 'files'; id: number }
  | { kind: 'open'; url: string }
  | { kind: 'resized' }
  /** A part of another message's text. */
  | { kind: 'piece'; text: string; isLast: boolean }

export type HostMessage =
  /** `at` is where the page finds a value that is too large to be told. */
  | { kind: 'reply'; id: number; value?: unknown; error?: string; at?: string }
  | { kind: 'message'; channel: string; args: unknown[] }
