import { expect, test } from 'vitest'
import { drawingCall } from '../support/drawingCall'
import { endlessDrawings } from '../support/endlessDrawings'
import { useStage } from '../support/useStage'

const stage = useStage('tests/markdown/stage.ts')

async function show(content: string, drawing?: string): Promise<void> {
  const toolCalls = drawing === undefined ? [] : [drawingCall(drawing)]
  await stage.page.evaluate(() => void Object.assign(window.stage, { content: '', toolCalls: [] }))
  await stage.page.evaluate((shown) => void Object.assign(window.stage, shown), {
    content,
    toolCalls,
  })
}

/** What the page shows of drawings: the widths of pictures, and shapes that are live. */
const drawn = () =>
  stage.page.evaluate(async () => {
    const hosts = [...document.querySelectorAll('main *')].flatMap((one) => one.shadowRoot ?? [])
    const roots = [document.querySelector('main')!, ...hosts]
    const find = (shown: string) => roots.flatMap((root) => [...root.querySelectorAll(shown)])
    const widths = find('img, image').map(async (shown) => {
      const picture = new Image()
      picture.src = shown.getAttribute('src') ?? shown.getAttribute('href')!
      await picture.decode().catch(() => {})
      return picture.naturalWidth
    })
    return { widths: await Promise.all(widths), live: find('svg :not(image)').length }
  })

/** The width of the line that stands in their place. */
const REFUSED = 480

const address = (svg: string) => `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
const large = endlessDrawings('width="600" height="400"')
const [use] = endlessDrawings('width="190" height="190"')[0]!.slice(1)

const areRefused = (widths: number[]) =>
  widths.length > 0 && widths.every((width) => width === REFUSED)

test.each([
  ['within a text', `A ${use} drawing`],
  ['as a picture', large[0]![1]],
  ...large.map(([kind, svg]) => [`${kind} in an address`, `![x](${address(svg)})`]),
  // What loads is taken out of them.
  ...large
    .filter(([, svg]) => !svg.includes('@import'))
    .map(([kind, svg]) => [`${kind} in a widget`, '', svg]),
  [
    'a picture of pictures',
    '',
    `<img src="${address(large[0]![1])}"><svg><image href="${address(large[1]![1])}"/></svg>`,
  ],
])('a drawing without end shows as a line: %s', async (_, content, drawing) => {
  await show(content, drawing)
  // Hangs as long as the drawing does.
  await expect.poll(drawn).toEqual({ widths: expect.toSatisfy(areRefused), live: 0 })
  await stage.page.screenshot()
})

const SHADOW = '<filter id="s"><feDropShadow dx="1" dy="1"/></filter>'
const shadows = (count: number) =>
  `<svg width="600" height="400" xmlns="http://www.w3.org/2000/svg">${SHADOW}${'<rect width="90" height="60" filter="url(#s)"/>'.repeat(count)}</svg>`
const moving =
  '<svg width="60" height="40"><style>rect { animation: a 1s } @keyframes a { from { opacity: 0 } }</style><rect width="9" height="9"/></svg>'

test.each([
  ['a board of 140 cards with shadows', shadows(140), undefined, { widths: [600], live: 0 }],
  ['one within a widget', '', shadows(140), { widths: [600], live: 0 }],
  ['an icon', `A ${moving.replace(/<style.*style>/, '')}`, undefined, { widths: [], live: 1 }],
  ['moving shapes in a widget', '', moving, { widths: [], live: 2 }],
])('honest drawings are shown: %s', async (_, content, drawing, shown) => {
  await show(content, drawing)
  await expect.poll(drawn).toEqual(shown)
})

test('a style sheet has no rule that looks through the drawing for each of its parts', async () => {
  await show(
    '',
    '<style>p:has(b) { top: 0 } p { color: red; &:has(b) { color: blue } }</style><p>x</p>',
  )
  const sheet = () =>
    stage.page.evaluate(
      () =>
        document.querySelector('.widget-drawing > *')?.shadowRoot?.querySelector('style')
          ?.textContent,
    )
  await expect.poll(sheet).toContain('p { color: red; }')
  expect(await sheet()).not.toContain(':has')
})
