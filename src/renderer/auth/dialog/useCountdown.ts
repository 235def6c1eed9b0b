/*
 * Counts a ref down from 60 to 0, one step a second; a new start replaces the running timer, and
 * the end of the owning scope stops it.
 */
import { onScopeDispose, ref } from 'vue'

const SECONDS = 60

export function useCountdown() {
  const countDown = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function clearCountDown(): void {
    clearInterval(timer)
    countDown.value = 0
  }
  function startCountDown(): void {
    clearCountDown()
    countDown.value = SECONDS
    timer = setInterval(() => {
      if (--countDown.value <= 0) clearCountDown()
    }, 1000)
  }
  onScopeDispose(clearCountDown)
  return { countDown, startCountDown, clearCountDown }
}
