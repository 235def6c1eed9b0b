import { ref } from 'vue'

/** A yes or no that survives a restart, the same for every account of the machine. */
export function useStoredFlag(key: string) {
  const flag = ref(localStorage.getItem(key) === 'true')
  function toggle(): void {
    flag.value = !flag.value
    localStorage.setItem(key, String(flag.value))
  }
  return { flag, toggle }
}
