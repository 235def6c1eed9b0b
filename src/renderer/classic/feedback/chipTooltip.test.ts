import { expect, test } from 'vitest'
import { placeTooltip } from './chipTooltip'

const size = { width: 200, height: 30 }
const chip = (left: number, top: number) => ({ left, top, bottom: top + 20, width: 40 })

test.each([
  ['above its chip', chip(400, 200), { left: 320, top: 164 }],
  ['below a chip near the top', chip(400, 100), { left: 320, top: 126 }],
  ['inside the left edge', chip(0, 200), { left: 8, top: 164 }],
  ['inside the right edge', chip(960, 200), { left: 792, top: 164 }],
])('the tooltip stands %s', (_, box, place) => {
  expect(placeTooltip(box, size, 1000)).toEqual(place)
})
