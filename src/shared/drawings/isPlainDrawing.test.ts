/*
 * Checks which drawings a page may paint itself and which addresses are sent to the host instead.
 * Tables wrap fragments in an `svg` element and ask `isPlainDrawing` for a verdict. The last test
 * puts that same check into `createPaintedAddress`, so it covers decoding the address and judging
 * the drawing together.
 */
import { expect, test, vi } from 'vitest'
import { isPlainDrawing } from './isPlainDrawing'
import { createPaintedAddress } from './paintedAddress'

const ICON = '<path d="M4 4h16v16H4z" fill="none" stroke="currentColor" stroke-width="2"/>'
const wrap = (content: string, attributes = 'viewBox="0 0 24 24"') =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`

test.each([
  wrap(ICON, 'width="24" height="24" class="icon" aria-hidden="true"'),
  `<?xml version="1.0" encoding="UTF-8"?>\n<!DOCTYPE svg PUBLIC "x" "y">\n<!-- A logo -->${wrap(ICON)}`,
  wrap(
    `<defs><linearGradient id="a" x1="0" gradientUnits="userSpaceOnUse"><stop offset="1" stop-color="red"/></linearGradient></defs><rect width="9" height="9" fill="url(#a)" opacity=".5"/>`,
  ),
  wrap(
    `<g transform="rotate(9)" style="font-family: &quot;Noto Sans&quot;, sans-serif; fill: #123"><text x="1" y="2">销量 &lt; 9<tspan dy="1em">%</tspan></text></g>`,
  ),
  // As office files have them.
  wrap(
    '<rect width="720px" fill="rgba(1,2,3,1)" stroke-dasharray="" filter="none"/>',
    'width="100%" style="position: absolute; left: 0px; overflow: visible; outline: 1px solid #123"',
  ),
])('an ordinary drawing is plain: %s', (drawing) => {
  expect(isPlainDrawing(drawing)).toBe(true)
})

// Each fragment goes into the same plain wrapper, so the verdict rests on the fragment alone.
// Several rows hide one forbidden thing in different spellings, since a backslash or a remaining
// `&` in a value is enough to refuse it. The last groups fail by count and length: 100 groups with
// opacity exceed 30, and 9,999 shapes exceed 8,000 characters.
test.each([
  ['shapes that are drawn again', '<use href="#a"/>'],
  ['another name for them', '<s:use xmlns:s="http://www.w3.org/2000/svg" href="#a"/>'],
  ['a name that the document makes up', '<!DOCTYPE svg [<!ENTITY a "<use/>">]><g>&a;</g>'],
  ['a picture', '<image href="data:image/png;base64,"/>'],
  ['dashes', '<path stroke-dasharray=".001" d="M0 0h9"/>'],
  ['dashes in a style', '<path style="stroke: red; stroke-dasharray: 1" d="M0 0h9"/>'],
  ['a filter', '<g filter="url(#f)"/>'],
  ['a filter behind a comment', '<g style="/**/filter: blur(9px)"/>'],
  ['a filter in escapes', '<g style="f\\69lter: blur(9px)"/>'],
  ['an address in escapes', '<g style="fill: u\\72l(x.svg#a)"/>'],
  ['an address in references', '<g fill="u&#114;l(x.svg#a)"/>'],
  ['colours from elsewhere', '<g fill="url(\'data:image/svg+xml,#a\')"/>'],
  ['rules for all shapes', '<style>g { fill: red }</style>'],
  ['animations', '<g><animate attributeName="fill" dur="1s"/></g>'],
  ['groups in each other', `${'<g opacity=".9">'.repeat(99)}${'</g>'.repeat(99)}`],
  ['thousands of shapes', '<g/>'.repeat(9_999)],
  ['signs that mean something else in another encoding', '<text>\u001b$B</text>'],
])('a drawing is not plain with %s', (_, content) => {
  expect(isPlainDrawing(wrap(content))).toBe(false)
})

// A piece that ends in `{` is taken as a selector, so the colon in `.a:hover` isn't read as a
// declaration; what fails there is the dash rule inside.
test.each([
  ['.a { fill: red; animation: a 1s infinite } @keyframes a { 50% { opacity: 0 } }', true],
  ['.a:hover { stroke-dasharray: 1 }', false],
  ['@keyframes a { to { filter: blur(99px) } }', false],
  ['@import "x.css";', false],
  ['.a { fill: url(x.svg#a) }', false],
])('where shapes may move, they may follow %s: %s', (sheet, isPlain) => {
  const drawing = wrap(`<style>${sheet}</style><animate attributeName="r" to="9" dur="1s"/>`)
  expect(isPlainDrawing(drawing, true)).toBe(isPlain)
  // The tag is allowed here, but the value of `attributeName` is checked like an attribute's own
  // name, so animation can't bring dashes back.
  expect(isPlainDrawing(wrap('<animate attributeName="stroke-dasharray"/>'), true)).toBe(false)
})

test('only drawings that stand in their address and are not plain go to the host', () => {
  // The origin is read when an address is rewritten, so the stub must stand before the first such
  // call.
  vi.stubGlobal('location', { origin: 'http://page.localhost' })
  const paintedAddress = createPaintedAddress(isPlainDrawing)
  // The bytes start with FF FE, which is not valid UTF-8. The strict decoder throws, and a drawing
  // that can't be read counts as not plain, although this one holds only the icon.
  const utf16 = Buffer.from(`\ufeff${wrap(ICON)}`, 'utf16le').toString('base64')
  // True marks an address that is rewritten. The one with a space, a line break and capitals is
  // still recognised as a drawing, but doesn't match the readable form, so it goes to the host
  // unread.
  const addresses = {
    'https://example.com/a.svg': false,
    'data:image/png;base64,AAAA': false,
    [`data:image/svg+xml,${encodeURIComponent(wrap(ICON))}`]: false,
    [`data:image/svg+xml;base64,${btoa(wrap(ICON))}`]: false,
    [`data:image/svg+xml;base64,${btoa(wrap('<use/>'))}`]: true,
    ' da\nta:IMAGE/svg+xml,%3Csvg%3E%3Cuse/%3E': true,
    [`data:image/svg+xml;base64,${utf16}`]: true,
  }
  for (const [address, isPainted] of Object.entries(addresses))
    expect(paintedAddress(address)).toBe(
      isPainted ? `http://page.localhost/drawing?${encodeURIComponent(address)}` : address,
    )
})
