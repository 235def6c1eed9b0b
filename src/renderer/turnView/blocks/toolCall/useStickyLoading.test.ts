/*
 * Drives the loading flag with a fake clock, to show that it outlives short pauses and ends after
 * 500 ms of rest.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useStickyLoading } from './useStickyLoading'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a pause in the work does not stop the spinner', async () => {
  const isActive = ref(true)
  // The composable runs outside a component here, so a scope owns its watcher until stop.
  const scope = effectScope()
  const isLoading = scope.run(() => useStickyLoading(() => isActive.value))!
  const change = async (active: boolean) => {
    isActive.value = active
    // The watcher runs by the next tick; without this wait the clock would move before the exit
    // timer starts.
    await nextTick()
  }
  await change(false)
  vi.advanceTimersByTime(499)
  await change(true)
  // Twice the delay passes, so an exit timer that was not stopped would show.
  vi.advanceTimersByTime(1000)
  expect(isLoading.value).toBe(true)
  await change(false)
  vi.advanceTimersByTime(500)
  expect(isLoading.value).toBe(false)
  scope.stop()
})

test('a call that is drawn finished never shows one', () => {
  const scope = effectScope()
  expect(scope.run(() => useStickyLoading(() => false))!.value).toBe(false)
  scope.stop()
})
