import { readonly, ref, watchEffect } from 'vue'

const PORTION = 12

/** How many entries of a long list to draw: more with each frame, so that none holds up the page. */
export function useGradualCount(total: () => number) {
  const count = ref(PORTION)
  watchEffect((onCleanup) => {
    // A list that was cut by a search grows again from there.
    count.value = Math.max(PORTION, Math.min(count.value, total()))
    if (count.value >= total()) return
    const frame = requestAnimationFrame(() => (count.value += PORTION))
    onCleanup(() => cancelAnimationFrame(frame))
  })
  return readonly(count)
}
