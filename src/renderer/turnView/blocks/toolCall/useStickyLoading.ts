import { ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'

/** An agent often goes on at once, so the end of its work shows only after this. */
const LOADING_EXIT_DEBOUNCE_MS = 500

export function useStickyLoading(isActive: () => boolean): Ref<boolean> {
  const isLoading = ref(false)
  const exit = useTimeoutFn(() => (isLoading.value = false), LOADING_EXIT_DEBOUNCE_MS, {
    immediate: false,
  })
  watch(
    isActive,
    (active) => {
      if (active) exit.stop()
      else exit.start()
      isLoading.value ||= active
    },
    { immediate: true },
  )
  return isLoading
}
