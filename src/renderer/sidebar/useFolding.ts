import { useMediaQuery } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { useStoredFlag } from '../ui'

/** Folded as the user left it, and beside a canvas also where the window has no room for both. */
export function useFolding(isBesideCanvas: () => boolean) {
  const { flag, toggle: store } = useStoredFlag('qf_sidebarCollapsed')
  /** Leaves less than a conversation's smallest width, twice. */
  const isTight = useMediaQuery('(max-width: 903px)')
  const isPutAway = ref(false)
  watch(
    () => isTight.value && isBesideCanvas(),
    (hasNoRoom) => (isPutAway.value = hasNoRoom),
    { immediate: true },
  )

  const isFolded = computed(() => flag.value || isPutAway.value)
  function toggle(): void {
    const wasFolded = isFolded.value
    isPutAway.value = false
    if (flag.value === wasFolded) store()
  }
  return { isFolded, toggle }
}
