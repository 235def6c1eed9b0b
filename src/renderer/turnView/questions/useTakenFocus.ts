import { nextTick, onMounted, onUnmounted } from 'vue'
import type { Ref } from 'vue'

const isLost = () => {
  const focused = document.activeElement
  return !focused || focused === document.body || !focused.checkVisibility()
}

/**
 * Takes the focus from what a panel hides, and gives it back when the panel goes.
 * @returns what to call when something focusable went from the panel
 */
export function useTakenFocus(panel: Readonly<Ref<HTMLElement | null>>): () => Promise<void> {
  const holder = document.activeElement
  async function keepFocus(): Promise<void> {
    await nextTick()
    if (isLost()) panel.value?.focus({ preventScroll: true })
  }
  onMounted(keepFocus)
  onUnmounted(async () => {
    await nextTick()
    if (isLost() && holder instanceof HTMLElement) holder.focus({ preventScroll: true })
  })
  return keepFocus
}
