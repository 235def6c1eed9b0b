import { useEventListener } from '@vueuse/core'
import { ref } from 'vue'

/** Whether the pointer is down; also until the click that ends the press has been dealt with. */
export function usePress() {
  const isPressed = ref(false)
  let timer = 0
  const during = { capture: true }

  function press(): void {
    clearTimeout(timer)
    isPressed.value = true
  }
  function release(): void {
    clearTimeout(timer)
    timer = window.setTimeout(() => (isPressed.value = false))
  }
  useEventListener(window, 'pointerdown', press, during)
  useEventListener(window, ['pointerup', 'pointercancel'], release, during)
  return isPressed
}
