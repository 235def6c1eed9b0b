type ClientClass = new (options: { headersTimeout: number; bodyTimeout: number }) => object

/** Where Node.js keeps the client behind `fetch`; it offers no other way to its settings. */
const CLIENT = Symbol.for('undici.globalDispatcher.1')

/**
 * Node's HTTP client breaks a reply off that is silent for five minutes. A stream may well be, and so may
 * an agent that thinks; callers set limits of their own.
 */
export function allowSilentReplies(limitMs = 0): void {
  // The client comes into being with the first use of its classes.
  void new Headers()
  const shared = globalThis as unknown as Record<symbol, object | undefined>
  const client = shared[CLIENT]?.constructor as ClientClass | undefined
  if (client) shared[CLIENT] = new client({ headersTimeout: limitMs, bodyTimeout: limitMs })
}
