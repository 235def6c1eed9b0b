import type { PelloryAuthRecord } from './authRecord'

/** One attempt to connect. It ends once, with the first that is told. */
export function createFlow() {
  let isOver = false
  let settle!: { resolve(record: PelloryAuthRecord): void; reject(error: Error): void }
  const result = new Promise<PelloryAuthRecord>((resolve, reject) => (settle = { resolve, reject }))
  const ended = result.then(
    () => {},
    () => {},
  )
  const end = <T>(tell: (value: T) => void) => {
    return (value: T) => {
      isOver = true
      tell(value)
    }
  }
  return {
    result,
    /** Never rejects. */
    ended,
    isOver: () => isOver,
    succeed: end(settle.resolve),
    fail: end(settle.reject),
  }
}

export type PelloryFlow = ReturnType<typeof createFlow>
