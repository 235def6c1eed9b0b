import { useIntersectionObserver } from '@vueuse/core'
import { computed, nextTick, ref, watch } from 'vue'
import type { Ref } from 'vue'

const PAGE_SIZE = 10

/** Shows a list piece by piece, as the reader comes near its end. */
export function useExpertPaging<T>(all: () => T[], end: Readonly<Ref<HTMLElement | null>>) {
  const pages = ref(1)
  const shown = computed(() => all().slice(0, pages.value * PAGE_SIZE))
  const hasMore = () => shown.value.length < all().length

  const { pause, resume } = useIntersectionObserver(end, ([entry]) => {
    if (!entry?.isIntersecting || !hasMore()) return
    pages.value++
  })

  /** An observer tells only changes: one that begins anew tells whether the end is still in view. */
  watch(
    shown,
    async () => {
      pause()
      await nextTick()
      resume()
    },
    { flush: 'post' },
  )
  watch(all, () => (pages.value = 1))
  return shown
}
