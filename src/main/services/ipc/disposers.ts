export type Disposer = () => void | Promise<void>

let disposers: Disposer[] = []

/** They run in the order of registration when the program ends. */
export const registerDisposers = (...added: Disposer[]) => void disposers.push(...added)

/** Takes the list first, so that a quit and a signal together run each disposer once. */
export async function runDisposers(): Promise<void> {
  const taken = disposers
  disposers = []
  for (const dispose of taken) await dispose()
}
