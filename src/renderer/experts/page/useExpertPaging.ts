import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useListEnd } from '../../ui/useListEnd'

const PAGE_SIZE = 10

/** Shows a list piece by piece, as the reader comes near its end. */
export function useExpertPaging<T>(all: () => T[], end: Readonly<Ref<HTMLElement | null>>) {
  const pages = ref(1)
  const shown = computed(() => all().slice(0, pages.value * PAGE_SIZE))
  useListEnd(end, shown, () => {
    if (shown.value.length < all().length) pages.value++
  })
  watch(all, () => (pages.value = 1))
  return shown
}
