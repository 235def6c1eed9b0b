// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ComposerState } from '../../handOver/types'
import { getInspirationImageDetail } from '../../pocket/backend/inspirationImages'
import { useInspirations } from './useInspirations'

// Vitest hoists this call above the imports, so useInspirations gets the stub, and each test
// decides how the detail request ends.
vi.mock('../../pocket/backend/inspirationImages', () => ({ getInspirationImageDetail: vi.fn() }))
const listed = { image_id: 7, image_url: 'https://s.test/vase.png?sign=run-out' }

let held: Pick<ComposerState, 'attachments' | 'inspirationChips'>
/**
 * One instance serves both tests. Its insert appends to the same object that held() returns, so a
 * second call sees what the first one left.
 */
const { addInspiration } = useInspirations({
  held: () => held,
  insert: ({ attachments = [], inspirationChips = [] }) => {
    held.attachments.push(...attachments)
    held.inspirationChips.push(...inspirationChips)
  },
})
const addresses = () => held.attachments.map(({ filePath }) => filePath)
beforeEach(() => void (held = { attachments: [], inspirationChips: [] }))

test('an agent gets the fresh address of a picture, which is attached once', async () => {
  const answer = (sign: string) =>
    vi
      .mocked(getInspirationImageDetail)
      .mockResolvedValueOnce({ image_url: `https://s.test/vase.png?sign=${sign}` })
  answer('fresh')
  await addInspiration(listed)
  // Only its tips are taken out.
  held.inspirationChips = []
  // With the chip gone the picture counts as not held and is fetched again. The attachment is
  // matched by the address before the "?", so "fresh" stays, "fresher" is not attached, and only a
  // chip is added.
  answer('fresher')
  await addInspiration(listed)
  expect(addresses()).toEqual(['https://s.test/vase.png?sign=fresh'])
  expect(held.inspirationChips).toHaveLength(1)
})

test('without its details a picture is attached as it was listed', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The rejection is caught inside addInspiration, which logs it and goes on without details.
  vi.mocked(getInspirationImageDetail).mockRejectedValueOnce(new Error('away'))
  await addInspiration(listed)
  expect(addresses()).toEqual([listed.image_url])
})
