import { onActivated, onDeactivated, ref } from 'vue'

/** A kept editor must neither hear nor do anything while another page is in its place. */
export function useShown() {
  const isShown = ref(false)
  onActivated(() => (isShown.value = true))
  onDeactivated(() => (isShown.value = false))
  return isShown
}
