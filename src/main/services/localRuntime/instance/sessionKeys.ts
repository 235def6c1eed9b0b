/** Which of the runtime's sessions belongs to which of the program's. */
export function createSessionKeys(
  makeSession: (cwd: string) => Promise<string>,
  onMade: (sessionKey: string, sessionId: string) => Promise<void>,
) {
  const ids = new Map<string, string>()
  const making = new Map<string, Promise<string>>()

  async function make(sessionKey: string, cwd: string): Promise<string> {
    const sessionId = await makeSession(cwd)
    ids.set(sessionKey, sessionId)
    await onMade(sessionKey, sessionId)
    return sessionId
  }

  /** A message that was stopped may still be making the session that the next one needs. */
  function create(sessionKey: string, cwd: string): Promise<string> {
    const known = making.get(sessionKey)
    if (known) return known
    const made = make(sessionKey, cwd).finally(() => making.delete(sessionKey))
    making.set(sessionKey, made)
    return made
  }

  return {
    create,
    idOf: (sessionKey: string) => ids.get(sessionKey),
    /** Made when there is none yet. */
    idFor: async (sessionKey: string, cwd: string) =>
      ids.get(sessionKey) ?? create(sessionKey, cwd),
    /** A session that nobody asked for goes by its own name. */
    keyOf: (sessionId: string) => [...ids].find(([, id]) => id === sessionId)?.[0] ?? sessionId,
    keep: (sessionKey: string, sessionId: string) => void ids.set(sessionKey, sessionId),
    forget: (sessionKey: string) => void ids.delete(sessionKey),
  }
}
