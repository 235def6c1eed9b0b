/*
 * Both tests work on the module's one cache, so what the first leaves behind is still there in the
 * second.
 */
import { expect, test } from 'vitest'
import {
  forgetWorkspaceImages,
  getImageLoadCache,
  imageCacheKey,
  setImageLoadCache,
} from './imageLoadCache'

const chart = imageCacheKey('/workspace/chart.png', true, 'task')

test("a new prompt makes the task's pictures be read again, and no others", () => {
  const others = [
    imageCacheKey('/workspace/chart.png', true, 'task2'),
    imageCacheKey('https://example.com/a.png', false, 'task'),
  ]
  for (const key of [chart, ...others]) setImageLoadCache(key, 'old')
  forgetWorkspaceImages('task')
  expect(getImageLoadCache(chart)).toBeUndefined()
  expect(others.map(getImageLoadCache)).toEqual(['old', 'old'])
})

test('many large pictures push out the one that was not shown for longest', () => {
  // Four of these fit into 48 million characters, the fifth doesn't. Reading the chart each time
  // moves it behind `b`, which therefore goes first of the pictures.
  const picture = 'x'.repeat(10_000_000)
  setImageLoadCache(chart, picture)
  setImageLoadCache('b', picture)
  for (const key of ['c', 'd', 'e']) {
    getImageLoadCache(chart)
    setImageLoadCache(key, picture)
  }
  expect(getImageLoadCache('b')).toBeUndefined()
  expect(getImageLoadCache(chart)).toBe(picture)
})
