import { ref, watch } from 'vue'

const PATIENCE_MS = 400

/** Whether something takes longer than a moment; to tell of what is over sooner would only flicker. */
export function useLate(isGoingOn: () => boolean) {
  const isLate = ref(false)
  watch(
    isGoingOn,
    (goesOn, _before, onCleanup) => {
      isLate.value = false
      if (!goesOn) return
      const timer = setTimeout(() => (isLate.value = true), PATIENCE_MS)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  return isLate
}
