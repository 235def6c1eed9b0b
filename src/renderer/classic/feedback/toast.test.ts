// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showToast, showToastLoading } from './toast'

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="toast-container"></div>'
})
afterEach(() => vi.useRealTimers())

const shown = () => [...document.querySelectorAll('.toast__text')].map((toast) => toast.textContent)

test('a message that is repeated every second shows every other time', () => {
  let appeared = 0
  for (let second = 0; second < 5; second++) {
    const before = document.querySelectorAll('.toast').length
    showToast('<b>lost</b>', 'error')
    if (document.querySelectorAll('.toast').length > before) appeared++
    vi.advanceTimersByTime(1000)
  }
  expect(appeared).toBe(3)
  expect(shown()).toContain('<b>lost</b>')
  vi.advanceTimersByTime(5000)
  expect(shown()).toEqual([])
})

test('a loading toast stays until it is closed', () => {
  const close = showToastLoading('Working')
  vi.advanceTimersByTime(60_000)
  expect(shown()).toEqual(['Working'])
  close()
  close()
  vi.advanceTimersByTime(300)
  expect(shown()).toEqual([])
})
