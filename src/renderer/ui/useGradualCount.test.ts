// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useGradualCount } from './useGradualCount'

afterEach(() => vi.unstubAllGlobals())

test('a long list is drawn in portions, also when a search gives it back', async () => {
  const frames: Array<() => void> = []
  // Frames are collected instead of run, so that the test decides when each one comes.
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => frames.push(callback))
  const total = ref(30)
  const count = effectScope().run(() => useGradualCount(() => total.value))!
  async function showFrame(): Promise<number> {
    frames.splice(0).forEach((callback) => callback())
    await nextTick()
    return count.value
  }
  // The third portion would make 36, which the effect cuts to the total of 30.
  expect([count.value, await showFrame(), await showFrame()]).toEqual([12, 24, 30])
  expect(frames).toEqual([])
  total.value = 2
  await nextTick()
  total.value = 30
  await nextTick()
  // A total of 2 still leaves the count at 12, its least, so the growth starts over from there.
  expect([count.value, await showFrame()]).toEqual([12, 24])
})
