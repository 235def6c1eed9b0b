interface Waiting {
  promise: Promise<unknown>
  resolve(value: unknown): void
  reject(error: Error): void
}

/** The promises of whoever asked for a change, by the change's name. */
export function createAnswers() {
  const waiting = new Map<string, Waiting>()

  function settle(name: string, end: (one: Waiting) => void): void {
    const one = waiting.get(name)
    waiting.delete(name)
    if (one) end(one)
  }

  return {
    /** Those who ask for the same wait together. */
    to<T>(name: string): Promise<T> {
      if (!waiting.has(name)) {
        const one = {} as Waiting
        one.promise = new Promise((resolve, reject) => Object.assign(one, { resolve, reject }))
        // Nobody need listen.
        one.promise.catch(() => {})
        waiting.set(name, one)
      }
      return waiting.get(name)!.promise as Promise<T>
    },
    /** What it was asked of has got another id. */
    rename(name: string, next: string): void {
      const one = waiting.get(name)
      waiting.delete(name)
      if (one) waiting.set(next, one)
    },
    confirm: (name: string, value?: unknown) => settle(name, ({ resolve }) => resolve(value)),
    refuse: (name: string, error: Error) => settle(name, ({ reject }) => reject(error)),
    refuseAll(error: Error): void {
      for (const name of waiting.keys()) settle(name, ({ reject }) => reject(error))
    },
  }
}

export type Answers = ReturnType<typeof createAnswers>
