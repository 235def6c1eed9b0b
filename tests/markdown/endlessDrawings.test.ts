/*
 * Shows drawings on a test stage and checks that costly ones are replaced or tamed while honest
 * ones keep their shapes, colours and columns. The helper show puts a drawing into the answer's
 * text, into a widget, or both, and drawn reports what has become of it, looking into shadow roots
 * as well. Since the page draws in its own time, results are polled. A screenshot at the end of
 * the costly cases makes the page paint, so a drawing that still holds it up makes the test time
 * out.
 */
import { expect, test } from 'vitest'
import { drawingCall } from '../support/drawingCall'
import { endlessDrawings } from '../support/endlessDrawings'
import { useStage } from '../support/useStage'

const stage = useStage('tests/markdown/stage.ts')

/**
 * The stage is emptied in a call of its own, so the new drawing is built from nothing and no
 * result of the one before can be taken for it.
 */
async function show(content: string, drawing?: string): Promise<void> {
  const toolCalls = drawing === undefined ? [] : [drawingCall(drawing)]
  await stage.page.evaluate(() => void Object.assign(window.stage, { content: '', toolCalls: [] }))
  await stage.page.evaluate((shown) => void Object.assign(window.stage, shown), {
    content,
    toolCalls,
  })
}

/** What the page shows of drawings: the widths of pictures, and how many shapes are live. */
const drawn = () =>
  stage.page.evaluate(async () => {
    // A query stops at shadow roots, so the roots of the elements under main are gathered and
    // searched one by one. Roots nested within those are not entered.
    const hosts = [...document.querySelectorAll('main *')].flatMap((one) => one.shadowRoot ?? [])
    const roots = [document.querySelector('main')!, ...hosts]
    const find = (shown: string) => roots.flatMap((root) => [...root.querySelectorAll(shown)])
    // A picture can be an img, or an svg whose own style has a background address. An svg without
    // one gives undefined, which the filter below drops.
    const addresses = [
      ...find('img').map((image) => image.getAttribute('src')!),
      ...find('svg').map((one) => /url\("(.*)"\)/.exec((one as SVGElement).style.background)?.[1]),
    ]
    // Each address is loaded again in a fresh image to learn its natural width. A failed decode is
    // swallowed and leaves a width of 0, so a broken picture shows up as a number and doesn't end
    // the query.
    const widths = addresses.filter(Boolean).map(async (address) => {
      const picture = Object.assign(new Image(), { src: address! })
      await picture.decode().catch(() => {})
      return picture.naturalWidth
    })
    return { widths: await Promise.all(widths), live: find('svg *').length }
  })

/** The width of the line that stands in their place. */
const REFUSED = 480

const address = (svg: string) => `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
const large = endlessDrawings('width="600" height="400"')
/**
 * An entry is a pair of kind and svg, so cutting off the first element leaves the svg itself.
 */
const [use] = endlessDrawings('width="190" height="190"')[0]!.slice(1)

/**
 * The length is checked because every holds for an empty list, and a page that has drawn nothing
 * yet would pass.
 */
const areRefused = (widths: number[]) =>
  widths.length > 0 && widths.every((width) => width === REFUSED)

// Rows without a third entry leave drawing undefined, and show then makes no tool call. The widget
// rows have an empty text instead, so each drawing comes by one way only.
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

const endless = address(large[0]![1])

test.each([
  ['in capitals', `background: URL(${endless})`],
  ['with an escape', String.raw`background: u\72l(${endless})`],
  ['in a set', `background: image-set('${endless}' 1x)`],
  ['in a variable', `--a: URL(${endless}); background: var(--a)`],
  ['in a variable with an escape', String.raw`--a: u\72l(${endless}); background: var(--a)`],
  ['in a set with a variable', `--a: '${endless}'; background: image-set(var(--a) 1x)`],
])('no style brings a drawing without end past its trial: %s', async (_, style) => {
  // The box has a size of its own, so its background would really be painted if it were let
  // through.
  const box = `<div style="width: 600px; height: 400px; ${style}">Here</div>`
  await show(box, box)
  // The >>> lets the selector reach into shadow roots. The box itself must be there, or the
  // screenshot would prove nothing about its style.
  await stage.page.waitForSelector('>>> [style*="600px"]')
  await stage.page.screenshot()
})

/**
 * Takes off the outer svg tag at both ends, so the content can be put into a new svg with other
 * attributes. The g flag is needed for the second of the two ends.
 */
const shapes = (svg: string) => svg.replace(/^<svg[^>]*>|<\/svg>$/g, '')
/** Billions of patterns, which take time only where they are seen. */
const hidden = shapes(large.find(([kind]) => kind === 'pattern')![1]).replace(/<rect[^>]*\/>$/, '')
/**
 * Paints the pattern that hidden only defines, so the cost arises where this rectangle is visible.
 * The attributes let a case hide it until something happens.
 */
const costly = (attributes = '') =>
  `<rect width="190" height="190" fill="url(#pattern9)" ${attributes}/>`
const SIZE = 'width="600" height="400"'
const SMALL = 'width="190" height="190"'
const draw = (content: string, attributes = SIZE) =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`
const sheet = (rules: string) => `<style>${rules}</style>`
/**
 * The three values of display share three seconds evenly, so the shape is absent for one second,
 * there for the next, and absent again.
 */
const blinking = `<g display="none">${costly()}<animate attributeName="display" values="none;inline;none" dur="3s" repeatCount="indefinite"/></g>`
/**
 * Wraps one word in nested elements: two levels give two opening tags, Words and two closing tags.
 * Columns multiply with depth, so 40 levels of two columns could come to 2^40.
 */
const columns = (levels: number, attributes: string) =>
  `${`<div ${attributes}>`.repeat(levels)}Words${'</div>'.repeat(levels)}`
/**
 * At 600 pixels, the width of these drawings, the shape is hidden, and it appears at 590 or less.
 * The window case turns this round to 700 and more, since a drawing within the page is measured by
 * the window and a picture by its own width.
 */
const narrow = sheet('.x { display: none } @media (max-width: 590px) { .x { display: inline } }')

// Many rows pair hidden, which costs nothing by itself, with a shape that appears under some
// condition such as width, time or the mouse. In the rows with two drawings, the second refers by
// id to a pattern in the first, as ids are shared within one document.
test.each([
  ['another drawing of an answer', `A ${draw(hidden)} b ${draw(costly())}`],
  [
    'a gradient of another drawing',
    `A ${draw(hidden.replace(/defs/g, 'linearGradient'), SMALL)} b ${draw(costly(), SMALL)}`,
  ],
  ['another drawing of a widget', '', `<div>${draw(hidden)}${draw(costly())}</div>`],
  [
    'the size of the window',
    '',
    draw(
      `${narrow.replace('max-width: 590px', 'min-width: 700px')}${hidden}${costly('class="x"')}`,
    ),
  ],
  ['the size of a picture', `![x](${address(draw(`${narrow}${hidden}${costly('class="x"')}`))})`],
  ['a moment', '', draw(hidden + blinking)],
  ['a moment of a picture', `![x](${address(draw(hidden + blinking))})`],
  [
    'a moment of a style sheet',
    '',
    draw(
      `${sheet('.x { animation: a 3s infinite } @keyframes a { 0%, 100% { visibility: hidden } 50% { visibility: visible } }')}${hidden}${costly('class="x"')}`,
    ),
  ],
  [
    'the mouse',
    '',
    draw(
      `${sheet('.x { display: none } svg:hover .x { display: inline }')}${hidden}<rect ${SIZE} fill="#eee"/>${costly('class="x"')}`,
    ),
  ],
  [
    'a place beyond the edge',
    '',
    draw(
      `${hidden}<g transform="translate(20)">${costly()}</g>`,
      'width="10" height="10" style="overflow: visible"',
    ),
  ],
  [
    'a size of its own',
    '',
    draw(hidden + costly(), 'width="0" height="0" style="width: 600px; height: 400px"'),
  ],
  [
    "the page's colours",
    '',
    draw(`${hidden}<g style="display: var(--color-text, none)">${costly()}</g>`),
  ],
  ['columns within columns', '', sheet('.x { columns: 2 }') + columns(40, 'class="x"')],
  [
    'far too large a size',
    '',
    draw(
      shapes(large.find(([kind]) => kind === 'filters')![1]),
      'width="9000000" height="9000000"',
    ),
  ],
])('a drawing that hides its cost in %s holds nothing up', async (_, content, drawing?: string) => {
  const { page } = stage
  await show(content, drawing)
  // Widths and live count are joined into one list. An empty page gives [0], while one refused
  // picture gives [480, 0], so this waits until something is drawn.
  await expect.poll(async () => Object.values(await drawn()).flat()).not.toEqual([0])
  // While the mouse moves over it, it comes to the middle of what moves.
  for (let step = 0; step < 20; step++) {
    await page.mouse.move(400 + step, 150)
    // Twenty steps of 100 ms take about two seconds, enough for a shape that appears one second
    // after the start to come into view.
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 100)))
  }
  await page.screenshot()
})

/**
 * A bare & is not well-formed XML and the namespace is absent too, so this address would not
 * decode as it stands. The expected width of 60 shows that the page mends it.
 */
const unsound = '<svg width="60" height="40"><text y="9">Q&A</text></svg>'
const SHADOW = '<filter id="s"><feDropShadow dx="1" dy="1"/></filter>'
const shadows = (count: number) =>
  `<svg width="600" height="400" xmlns="http://www.w3.org/2000/svg">${SHADOW}${'<rect width="90" height="60" filter="url(#s)"/>'.repeat(count)}</svg>`
/**
 * An svg within HTML needs no namespace, but one in an address does. The picture row therefore
 * adds it, with $& standing for the matched tag.
 */
const moving =
  '<svg width="60" height="40"><style>rect { animation: a 1s } @keyframes a { from { opacity: 0 } }</style><rect width="9" height="9"/></svg>'

// The live count takes in every element inside an svg, definitions and styles too. Five cards give
// a filter, its feDropShadow and 5 rectangles, 7 in all, and the moving drawing gives a style and
// a rectangle, 2. The 140 cards become a picture, so none of their shapes is live.
test.each([
  ['a board of 140 cards with shadows', shadows(140), undefined, { widths: [600], live: 0 }],
  ['one within a widget', '', shadows(5), { widths: [], live: 7 }],
  [
    'a picture that moves',
    `![x](${address(moving.replace('<svg', '$& xmlns="http://www.w3.org/2000/svg"'))})`,
    undefined,
    { widths: [60], live: 0 },
  ],
  ['one with "Q&A" as it is', `![x](${address(unsound)})`, undefined, { widths: [60], live: 0 }],
  ['an icon', `A ${moving.replace(/<style.*style>/, '')}`, undefined, { widths: [], live: 1 }],
  ['moving shapes in a widget', '', moving, { widths: [], live: 2 }],
])('honest drawings are shown: %s', async (_, content, drawing, shown) => {
  await show(content, drawing)
  await expect.poll(drawn).toEqual(shown)
})

/**
 * Without a gradient the definition is left out, and a fill of url(#a) then has to find its target
 * in another icon.
 */
const icon = (fill: string, gradient = '') =>
  `<svg width="20" height="20">${gradient && `<linearGradient id="a"><stop stop-color="${gradient}"/></linearGradient>`}<rect width="20" height="20" fill="${fill}"/></svg>`

/** Of each shape; a gradient is looked for where the shape stands. */
const colours = () =>
  stage.page.evaluate(() => {
    const hosts = [...document.querySelectorAll('main *')].flatMap((one) => one.shadowRoot ?? [])
    return [document, ...hosts].flatMap((root) =>
      Array.from(root.querySelectorAll('rect'), (shape) => {
        const { fill } = getComputedStyle(shape)
        const [, id] = /url\("#(.*)"\)/.exec(fill) ?? []
        // The id is looked up in the root that holds the shape, so equal ids in different shadow
        // roots stay apart. A gradient that isn't found gives undefined and fails the comparison.
        return id
          ? root.getElementById(id)?.querySelector('stop')?.getAttribute('stop-color')
          : fill
      }),
    )
  })

// In the last row the first icon has no gradient and takes red from the second, which shares its
// paragraph. The third stands in another paragraph and keeps its blue, although all three use the
// name a.
test.each([
  ["variables that the page doesn't know", '', icon('var(--danger)'), ['rgb(255, 82, 82)']],
  [
    'variables of its own',
    '',
    `<style>:root { --a: rgb(0, 0, 9) } @media (prefers-color-scheme: dark) { :root { --a: white } }</style>${icon('var(--a)')}`,
    ['rgb(0, 0, 9)'],
  ],
  [
    'gradients of one name, and another that names the first',
    `A ${icon('url(#a)')} b ${icon('url(#a)', 'red')}\n\nc ${icon('url(#a)', 'blue')}`,
    undefined,
    ['red', 'red', 'blue'],
  ],
])('a drawing has its colours, on a dark system too: %s', async (_, content, drawing, shown) => {
  await stage.page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: 'dark' }])
  await show(content, drawing)
  await expect.poll(colours).toEqual(shown)
})

test.each([
  ['a text', columns(2, 'style="columns: 2"'), undefined],
  ['a widget', '', columns(2, 'style="columns: 2"')],
])('%s keeps its columns, but none within them', async (_, content, drawing) => {
  await show(content, drawing)
  // Only elements whose style still names columns are found. A single '2' for two nested elements
  // therefore means that the outer one kept its columns and the inner one lost the property.
  const counts = () =>
    stage.page.$$eval('>>> [style*="columns"]', (all) =>
      all.map((one) => getComputedStyle(one).columnCount),
    )
  await expect.poll(counts).toEqual(['2'])
})

test('a drawing stays while more of it arrives', async () => {
  const card = '<rect width="9" height="9" filter="url(#s)"/>'
  const grown = (count: number) =>
    `A <svg width="60" height="40">${SHADOW}${card.repeat(count)}</svg>`
  await show(grown(1))
  await expect.poll(async () => (await drawn()).live).toBe(3)
  // Counting happens inside the page, once per animation frame, because calls from the test could
  // miss a short gap. The content is set directly, as show would empty the stage first.
  const fewest = await stage.page.evaluate(async (content) => {
    const count = () => document.querySelector('main span')!.shadowRoot!.querySelectorAll('rect')
    window.stage.content = content
    const counts: number[] = []
    while (counts.at(-1) !== 2) {
      await new Promise(requestAnimationFrame)
      counts.push(count().length)
    }
    return Math.min(...counts)
  }, grown(2))
  // The count starts at 1 and the loop ends at 2. A drawing that was taken away and built again
  // would leave a 0 among the counts.
  expect(fewest).toBe(1)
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
  // The rule for p has to survive without its nested part, so dropping the whole sheet would fail
  // as well. The poll also makes sure that a sheet exists before the next line looks for what must
  // be absent.
  await expect.poll(sheet).toContain('p { color: red; }')
  expect(await sheet()).not.toContain(':has')
})
