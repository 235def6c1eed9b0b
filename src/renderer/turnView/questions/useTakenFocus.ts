import { nextTick, onMounted, onUnmounted } from 'vue'

const isLost = () => {
  const focused = document.activeElement
  return !focused || focused === document.body || !focused.checkVisibility()
}

const isBeingWritten = (field: Element | null) =>
  field instanceof HTMLElement && field.isContentEditable && field.textContent !== ''

interface Places {
  /** Where a key does nothing: whoever was writing elsewhere may not have noticed the panel yet. */
  panel(): HTMLElement | null
  /** Where the user goes on. */
  next(): HTMLElement | null
}

/**
 * Takes the focus from what a panel hides, and gives it back when the panel goes.
 * @returns what to call when something focusable went from the panel
 */
export function useTakenFocus({ panel, next }: Places): () => Promise<void> {
  const holder = document.activeElement
  async function takeLost(place: () => HTMLElement | null): Promise<void> {
    await nextTick()
    if (isLost()) place()?.focus({ preventScroll: true })
  }
  onMounted(() => takeLost(isBeingWritten(holder) ? panel : next))
  onUnmounted(() => takeLost(() => (holder instanceof HTMLElement ? holder : null)))
  return () => takeLost(next)
}
