/*
 * Checks where popups land, with plain numbers instead of a page: one window, one menu size and a
 * button of 80 by 32. The expected places follow from a gap of 8 to the anchor and a margin of 8
 * to the window's edge.
 */
import { expect, test } from 'vitest'
import { placeAtPoint, placeAtSide, placeBeside } from './placePopup'

const room = { width: 1000, height: 700 }
const menu = { width: 200, height: 300 }
const button = (left: number, top: number) => ({ left, right: left + 80, top, bottom: top + 32 })

test.each([
  ['below its button', button(100, 100), 'below', 'start', { left: 100, top: 140, maxHeight: 552 }],
  ['above it where it fits', button(100, 600), 'below', 'start', { left: 100, top: 292 }],
  ['at its end', button(500, 100), 'below', 'end', { left: 380, top: 140 }],
  ['inside the window', button(950, 600), 'above', 'start', { left: 792, top: 292 }],
  ['cut where no side has room', button(0, 200), 'above', 'start', { left: 8, top: 240 }],
] as const)('a menu opens %s', (_, anchor, side, align, place) => {
  expect(placeBeside(anchor, menu, room, side, align)).toMatchObject(place)
})

test('a long menu is as high as its side allows', () => {
  // Above the button 500 - 8 - 8 = 484 is free, below it only 152, so the menu stays above, is cut
  // to 484 and begins at 8.
  const place = placeBeside(button(0, 500), { width: 200, height: 900 }, room, 'above', 'start')
  expect(place).toEqual({ left: 8, top: 8, maxHeight: 484 })
})

test('a menu at the pointer is moved until it is whole', () => {
  expect(placeAtPoint({ x: 950, y: 690 }, menu, room)).toMatchObject({ left: 792, top: 392 })
  expect(placeAtPoint({ x: 50, y: 60 }, menu, room)).toMatchObject({ left: 50, top: 60 })
})

// In the second row 850 + 80 + 8 + 200 is more than 1000, so the card goes left, to 850 - 8 - 200
// = 642.
test.each([
  ['right of its row', button(100, 100), { left: 188, top: 100 }],
  ['left of it near the edge', button(850, 100), { left: 642, top: 100 }],
  ['whole beside the last row', button(100, 650), { left: 188, top: 392 }],
])('a card stands %s', (_, row, place) => expect(placeAtSide(row, menu, room)).toEqual(place))
