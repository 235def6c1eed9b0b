import { ref, watch } from 'vue'
import type { Ref } from 'vue'

const STEP = 120

/** How many rows of a list to draw: a few, or once it is open, more with each frame until all are there. */
export function useGrowingCount(
  isOpen: () => boolean,
  few: number,
  total: () => number,
): Readonly<Ref<number>> {
  const count = ref(few)

  function grow(): void {
    if (!isOpen()) count.value = few
    else if (count.value < total()) {
      count.value += STEP
      requestAnimationFrame(grow)
    }
  }

  watch([isOpen, total], grow, { immediate: true })
  return count
}
