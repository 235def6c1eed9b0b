import { expect, test } from 'vitest'
import { startingPoint } from './startingPoint'

const VIEW = { width: 800, height: 600 }
const card = (x: number, y: number) => ({ x, y, width: 200, height: 100 })
const column = (x: number) => ({ x, y: 0, width: 540, height: 1000 })

test.each([
  ['all of a few cards', [card(0, 0), card(600, 500)], { x: 400, y: 300 }],
  ['the middle of large ones', [column(0), column(600)], { x: 570, y: 500 }],
  ['one card rather than a gap', [card(0, 0), card(0, 600)], { x: 100, y: 50 }],
  [
    'not the empty middle between groups of cards',
    [card(0, 0), card(3000, 0), card(3300, 0), card(3000, 1500)],
    { x: 3100, y: 50 },
  ],
])('a canvas shows %s first', (_, cards, point) => {
  expect(startingPoint(cards, VIEW)).toEqual(point)
})
