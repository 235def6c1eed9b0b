import type { ChangeStore, PendingEdge, PendingFields, PendingNode } from './types'

const createParts = () => ({
  nodes: new Map<string, PendingNode>(),
  edges: new Map<string, PendingEdge>(),
  pictures: new Map<string, Blob>(),
  fields: new Map<keyof PendingFields, PendingFields[keyof PendingFields]>(),
  /** The cards and lines that the canvas was last seen with: a creation without an answer is none of them. */
  known: new Map<'nodes' | 'edges', Set<string>>(),
  /** What requests are under way about, and since when. */
  sent: new Map<string, number>(),
})

type Parts = ReturnType<typeof createParts>
type KeyOf<M> = M extends Map<infer K, unknown> ? K : never
type ValueOf<M> = M extends Map<unknown, infer V> ? V : never

/** What waits for the backend's word, kept in memory and on disk alike. */
export function createPendingChanges(store: ChangeStore) {
  const parts = createParts()
  /** By the names that they have on disk. */
  const unsaved = new Set<string>()
  let isSaveDue = false
  let saving: Promise<void> = Promise.resolve()

  /** The disk has refused some of them. */
  const hasUnkept = () => unsaved.size > 0 && !isSaveDue

  /** Disks of other versions may hold parts that are unknown here. */
  function find(name: string): [part: Map<string, unknown> | undefined, key: string] {
    const end = name.indexOf(':')
    return [parts[name.slice(0, end) as keyof Parts], name.slice(end + 1)]
  }

  /** A file that the user picked may be gone before it is uploaded; its copy on disk is not. */
  async function holdCopies(changes: [string, unknown][]): Promise<void> {
    for (const [name, file] of changes) {
      if (!(file instanceof File)) continue
      const copy = (await store.readOne(name)) as Blob | undefined
      const [, id] = find(name)
      if (copy && parts.pictures.get(id) === file) parts.pictures.set(id, copy)
    }
  }

  /** Writing a picture takes a moment, and ends when the page is left: meanwhile the browser asks first. */
  async function write(changes: [string, unknown][]): Promise<void> {
    const ask = (event: Event) => event.preventDefault()
    if (changes.some(([, value]) => value instanceof Blob))
      window.addEventListener('beforeunload', ask)
    await store.write(changes).finally(() => window.removeEventListener('beforeunload', ask))
    await holdCopies(changes)
  }

  function save(): void {
    isSaveDue = false
    const names = [...unsaved]
    unsaved.clear()
    const changes = names.map((name): [string, unknown] => {
      const [part, key] = find(name)
      return [name, part?.get(key)]
    })
    const keepForNext = (error: Error) => {
      console.warn('[canvas] changes not kept:', error.message)
      for (const name of names) unsaved.add(name)
    }
    saving = Promise.all([saving, write(changes).catch(keepForNext)]).then(() => {})
  }

  function put<P extends keyof Parts>(
    part: P,
    key: KeyOf<Parts[P]>,
    value: ValueOf<Parts[P]> | undefined,
  ): void {
    const map = parts[part] as Map<string, unknown>
    if (value === undefined) map.delete(key)
    else map.set(key, value)
    // What changes together is written together.
    if (!isSaveDue) queueMicrotask(save)
    isSaveDue = true
    unsaved.add(`${part}:${key}`)
  }

  return {
    ...(parts as { [P in keyof Parts]: ReadonlyMap<KeyOf<Parts[P]>, ValueOf<Parts[P]>> }),
    put,
    /** What was changed up to now is on disk. */
    async saved(): Promise<void> {
      await Promise.resolve()
      await saving
    },
    hasUnkept,
    /** There may be room on the disk by now. */
    keepAgain: () => hasUnkept() && save(),
    async restore(): Promise<void> {
      for (const [name, value] of await store.read()) {
        const [part, key] = find(name)
        if (!part?.has(key)) part?.set(key, value)
      }
    },
    clear(): void {
      for (const [part, map] of Object.entries(parts))
        for (const key of map.keys()) put(part as 'nodes', key, undefined)
    },
    isEmpty: () => [parts.nodes, parts.edges, parts.fields].every(({ size }) => size === 0),
  }
}

export type PendingChanges = ReturnType<typeof createPendingChanges>
