// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { readWidth } from './panelWidth'

const PX = 'qf_task_space_width_px'
const RATIO = 'qf_task_space_ratio'

// With 1000 stored, a page of 1200 allows 0.7 × 1200 = 840; one of 500 would allow 350, so the
// minimum of 360 wins.
test.each([
  [{}, 1200, 400],
  [{ [PX]: '1000' }, 1200, 840],
  [{ [PX]: '1000' }, 500, 360],
  [{ [PX]: '-5' }, 1200, 400],
  [{ [RATIO]: '0.5' }, 1000, 500],
  [{ [RATIO]: '1.5' }, 1000, 400],
])('with %o stored, a panel in a page of %i px is %i px wide', (stored, hostWidth, width) => {
  localStorage.clear()
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value)
  expect(readWidth(hostWidth)).toBe(width)
  // A ratio is used once at most, as reading it also removes it.
  expect(localStorage.getItem(RATIO)).toBeNull()
})
