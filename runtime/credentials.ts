import type { ModelCalls } from '../src/shared/localRuntime'

/** The keys of model services by their names. They live here alone: no file and no environment has them. */
export function createCredentials() {
  let known = new Map<string, string>()
  return {
    /** The program's own list, each time that it changes. */
    replace: (values: Record<string, string>) => void (known = new Map(Object.entries(values))),
    set: (ref: string, value: string) => void known.set(ref, value),
    valueOf: (ref: string) => known.get(ref) ?? '',
    values: () => [...known.values()],
    describe: (refs: string[]): ModelCalls['credentials/describe']['value'] =>
      Object.fromEntries(refs.map((ref) => [ref, { configured: Boolean(known.get(ref)) }])),
  }
}

export type Credentials = ReturnType<typeof createCredentials>
