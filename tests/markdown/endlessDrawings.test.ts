import { expect, test } from 'vitest'
import { drawingCall } from '../support/drawingCall'
import { endlessDrawings } from '../support/endlessDrawings'
import { useStage } from '../support/useStage'

const stage = useStage('tests/markdown/stage.ts')
const TOO_COMPLEX = /图形过于复杂|too complex/

async function show(content: string, drawing?: string): Promise<void> {
  const toolCalls = drawing === undefined ? [] : [drawingCall(drawing)]
  await stage.page.evaluate(() => void Object.assign(window.stage, { content: '', toolCalls: [] }))
  await stage.page.evaluate((shown) => void Object.assign(window.stage, shown), {
    content,
    toolCalls,
  })
}

const text = () =>
  stage.page.evaluate(() => {
    const roots = [...document.querySelectorAll('*')].flatMap((one) => one.shadowRoot ?? [])
    return [document.body, ...roots].map((root) => root.textContent).join(' ')
  })

const address = (svg: string) => `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
const small = endlessDrawings('width="20" height="20"')
const large = endlessDrawings('width="600" height="400"')

test.each([
  ...small.map(([kind, svg]) => [`${kind} within a text`, `A ${svg} drawing`]),
  ...large.map(([kind, svg]) => [`${kind} as a picture`, svg]),
  ...large.map(([kind, svg]) => [`${kind} in an address`, `![x](${address(svg)})`]),
  ...small.map(([kind, svg]) => [`${kind} in a widget`, '', svg]),
  [
    'a picture of pictures',
    '',
    `<img src="${address(large[0]![1])}"><svg><image href="${address(large[1]![1])}"/></svg>`,
  ],
])('a drawing without end shows as a line: %s', async (_, content, drawing) => {
  await show(content, drawing)
  // Hangs as long as the drawing does.
  await expect.poll(text).toMatch(drawing?.startsWith('<img') ? '' : TOO_COMPLEX)
  await stage.page.screenshot()
})

test('honest drawings stay, with all that their parts share', async () => {
  const dots = '<use href="#dot" x="5"/>'.repeat(300)
  const drawing = `<svg width="600" height="400" xmlns="http://www.w3.org/2000/svg"><style>.a { fill: url(#p) }</style>
    <defs><circle id="dot" r="2"/><marker id="m"><path d="M0 0L9 9"/></marker>
    <pattern id="p" width="9" height="9"><path d="M0 0L9 9"/></pattern></defs>
    <filter id="s"><feDropShadow dx="1" dy="1"/></filter>${'<rect width="9" height="9" filter="url(#s)"/>'.repeat(100)}
    <g class="a">${'<rect width="9" height="9"/>'.repeat(300)}</g>${dots}
    <path marker-mid="url(#m)" d="M0 0${'L9 9'.repeat(300)}"/></svg>`
  await show(drawing, drawing)
  await stage.page.waitForSelector('.md-image img')
  await stage.page.waitForFunction(
    () => document.querySelector('.widget-drawing > *')?.shadowRoot?.querySelectorAll('use').length,
  )
  expect(await text()).not.toMatch(TOO_COMPLEX)
})

test('a style sheet has no rule that looks through the drawing for each of its parts', async () => {
  await show(
    '',
    '<style>p:has(b) { top: 0 } p { color: red; &:has(b) { color: blue } }</style><p>x</p>',
  )
  await expect.poll(text).toContain('p { color: red; }')
  expect(await text()).not.toContain(':has')
})
