import { ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useListEnd } from '../ui/useListEnd'

const STEP = 30

interface GrowingList {
  list: Readonly<Ref<HTMLElement | null>>
  /** Stands at its end. */
  end: Readonly<Ref<HTMLElement | null>>
  isOpen: () => boolean
  total: () => number
}

/** How many rows of a list to draw: a few, or once it is open, more whenever its end comes near. */
export function useGrowingCount(few: number, { list, end, isOpen, total }: GrowingList) {
  const count = ref(few)
  watch(isOpen, (open) => (count.value = open ? few + STEP : few), { immediate: true })
  const missing = () => (isOpen() ? Math.max(0, total() - count.value) : 0)
  const grow = () => void (missing() > 0 && (count.value += STEP))
  useListEnd(end, missing, grow, { root: list, rootMargin: '0px 0px 600px' })
  return count
}
