/*
 * Takes one renewal through its three attempts and a reset, with a mocked backend and fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getInspirationImageDetail } from '../../../pocket/backend/inspirationImages'
import { createPocketRenewal } from './createPocketRenewal'

vi.mock('../../../pocket/backend/inspirationImages', () => ({
  getInspirationImageDetail: vi.fn(),
}))
const ask = vi.mocked(getInspirationImageDetail)

beforeEach(() => {
  ask.mockReset()
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

async function renewed(renewal: ReturnType<typeof createPocketRenewal>, current: string) {
  const answer = renewal.renew(7, current)
  // Plays through the wait before the request; under fake timers the answer would otherwise never
  // come.
  await vi.runAllTimersAsync()
  return answer
}

test('a picture that never comes is asked for three times, and again once one has come', async () => {
  const renewal = createPocketRenewal()
  ask.mockResolvedValueOnce({ image_url: 'b' })
  expect(await renewed(renewal, 'a')).toBe('b')
  // The address a was given up when b replaced it, so it is refused here.
  ask.mockResolvedValueOnce({ image_url: 'a' })
  expect(await renewed(renewal, 'b')).toBeUndefined()
  ask.mockRejectedValueOnce(new Error('away'))
  expect(await renewed(renewal, 'b')).toBeUndefined()
  // This fourth call finds the attempts used up and doesn't reach the backend.
  expect(await renewed(renewal, 'b')).toBeUndefined()
  expect(ask).toHaveBeenCalledTimes(3)

  renewal.reset()
  // The reset has also forgotten the tried addresses, so a is welcome again.
  ask.mockResolvedValueOnce({ image_url: 'a' })
  expect(await renewed(renewal, 'b')).toBe('a')
})
