import { nextTick } from 'vue'

/** Keys that acted on an entry which is gone go on from the one that stands there now, or from the last. */
export async function goOnFrom(list: () => ParentNode | null, index: number): Promise<void> {
  await nextTick()
  if (document.activeElement !== document.body) return
  const entries = [...(list()?.querySelectorAll('li') ?? [])]
  ;(entries[index] ?? entries.at(-1))?.querySelector('button')?.focus()
}
