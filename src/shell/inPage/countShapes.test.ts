// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { isPlainDrawing } from '../../shared/drawings/isPlainDrawing'
import { createPaintedAddress } from '../../shared/drawings/paintedAddress'
import { countShapes } from './countShapes'

/** What a page shows itself, at most. */
const MANY = 8_000

/** Each holds ten shapes that name the one before it. */
const chain = (kind: string, shape: string) =>
  Array.from({ length: 10 }, (_, level) => {
    // Puts the number of the level before into the one '#' of the shape: level 1 holds ten
    // `url(#n0)`. Level 0 is a single path, so `n9` unfolds to 10^9 paths from about a hundred
    // elements.
    const shapes = level ? `<${shape.replace('#', `#n${level - 1}`)}/>`.repeat(10) : '<path/>'
    return `<${kind} id="n${level}">${shapes}</${kind}>`
  }).join('')
const patterns = chain('pattern', 'rect fill="url(#)"')

function count(drawing: string, sheet = ''): number {
  // The style sits beside the drawing under one root, so a count takes in both.
  const root = document.createElement('div')
  root.innerHTML = `<style>${sheet}</style><svg>${drawing}</svg>`
  return countShapes(root, createPaintedAddress(isPlainDrawing))
}

// Each row has a name, a drawing and perhaps a style sheet. The size comes from multiplying: 14
// nested levels of two columns double up to 2^14 = 16,384, and an outline of 9,000 steps used 999
// times comes to about nine million.
test.each([
  ['patterns', `${patterns}<rect fill="url(#n9)"/>`],
  ['an address in capitals', `${patterns}<rect fill="URL( '#n9' )"/>`],
  ['masks that styles name', `${chain('mask', 'rect style="mask: url(#)"')}<g mask="url(#n9)"/>`],
  ['used shapes', chain('g', 'use href="#"')],
  [
    'a rule that may never hold',
    `${patterns}<g class="x"/>`,
    ':host(.y) .x:hover { mask: url(#n9) }',
  ],
  ['an animation', `${patterns}<g/>`, '@keyframes a { 50% { fill: url(#n9) } }'],
  [
    'markers at each corner',
    `<marker id="m">${'<g/>'.repeat(99)}</marker><path marker-mid="url(#m)" d="M0 0${'h1'.repeat(999)}"/>`,
  ],
  [
    'blurs',
    `<filter id="f">${'<feGaussianBlur/>'.repeat(60)}</filter>${'<g filter="url(#f)"/>'.repeat(9)}`,
  ],
  [
    'a shape that grows far',
    `<filter id="f"><feMorphology radius="200"/></filter>${'<g filter="url(#f)"/>'.repeat(9)}`,
  ],
  ['dashes', '<path stroke-dasharray=".02" d="M0 0H9999"/>'.repeat(99)],
  ['an animation that names them', `${patterns}<use><set attributeName="href" to="#n9"/></use>`],
  [
    'a long outline',
    `<path id="l" d="M0 0${'h1'.repeat(9_000)}"/>${'<use href="#l"/>'.repeat(999)}`,
  ],
  [
    'markers at each corner of an outline in a rule',
    `<marker id="m">${'<g/>'.repeat(99)}</marker><path class="x" marker-mid="url(#m)"/>`,
    `.x:hover { d: path("M0 0${'h1'.repeat(999)}") }`,
  ],
  ['an outline in a variable', '<path/>', ':root { --a: path("M0 0h1") } path { d: var(--a) }'],
  ['dashes along 1e4 pixels', '<path stroke-dasharray=".02" d="M0 0H1e4"/>'.repeat(99)],
  ['columns within columns', '<div>'.repeat(14), 'div { columns: 2 }'],
  ['a drawing in an address', '<image href="data:image/svg+xml,<svg/>"/>'],
  ['an escape', String.raw`<rect fill="u\72l(#n9)"/>`],
])('a few lines come to many shapes: %s', (_, drawing, sheet = '') => {
  // Checks only that the limit is passed; the exact number is left open.
  expect(count(drawing, sheet)).toBeGreaterThan(MANY)
})

test.each([
  ['a plain one is nothing to tell', '<circle r="2"/>', true],
  ['one that names shapes may be anything', '<use href="#a"/>', false],
])('of drawings in the address of a style %s', (_, drawing, isKnown) => {
  // Base64 keeps the quotes of the drawing from ending the address or the attribute around it.
  const address = `data:image/svg+xml;base64,${btoa(`<svg xmlns="http://www.w3.org/2000/svg">${drawing}</svg>`)}`
  const texture = `background: #fff url("${address}")`
  // Compares the outcome with `isKnown`, so one line covers both rows: the circle must stay under
  // the limit, the `use` must not. The next line asks the same of a rule in a sheet.
  expect(count(`<g style='${texture}'/>`) < MANY).toBe(isKnown)
  expect(count('<g class="x"/>', `.x { ${texture} }`) < MANY).toBe(isKnown)
})

// The opposite case, an ordinary drawing that must not be taken for a large one. With 60 cards
// under a limit of 8,000, each may cost about 133, its shadow, gradient and dashes included.
test('a board of 60 cards with shadows comes to few', () => {
  const shared = '<filter id="s"><feDropShadow/></filter><linearGradient id="g"/>'
  const card = '<g filter="url(#s)"><rect fill="url(#g)" stroke-dasharray="4 4" width="90"/></g>'
  expect(count(shared + card.repeat(60), 'rect:hover { fill: url(#g) }')).toBeLessThan(MANY)
})
