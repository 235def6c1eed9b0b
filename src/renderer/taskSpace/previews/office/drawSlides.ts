import type { init } from 'pptx-preview'
import { createPacer } from '../text/createPacer'
import { alignText } from './alignText'
import { placeGrouped } from './placeGrouped'
import { readSlideOrder } from './readSlideOrder'
import { replaceShapes } from './replaceShapes'

type Deck = ReturnType<typeof init>

/** Slides and layouts can do without the shapes of what they build on. */
const hidesMaster = (part?: { attrs?: { showMasterSp?: string } }) =>
  part?.attrs?.showMasterSp === '0'

/** The renderer takes them by their names, with those that were deleted but left in the file. */
async function arrange<T extends { name: string }>(slides: T[], file: ArrayBuffer): Promise<void> {
  const order = await readSlideOrder(file)
  const shown = order.flatMap((name) => slides.find((slide) => slide.name === name) ?? [])
  if (shown.length > 0) slides.splice(0, slides.length, ...shown)
}

interface Background {
  type: string
  fillRect?: Partial<Record<'l' | 't' | 'r' | 'b', number>>
}

/** The renderer sizes the picture behind a slide without a unit, which leaves it as large as it came. */
function stretchPicture(backgrounds: Background[], drawn: Element): void {
  const { fillRect = {} } = backgrounds.find(({ type }) => type !== 'none') ?? {}
  const { l = 0, t = 0, r = 0, b = 0 } = fillRect
  const behind = drawn.querySelector<HTMLElement>('.slide-background')!
  behind.style.backgroundSize = `${100 * (1 - l - r)}% ${100 * (1 - t - b)}%`
}

/** Draws a deck slide by slide, so that a long one never holds up the page. */
export async function drawSlides(deck: Deck, file: ArrayBuffer): Promise<void> {
  const { slides, slideLayouts, slideMaster, wps } = await deck.load(file)
  await arrange(slides, file)
  // The renderer leaves out shapes behind the slides that aren't marked; many programs mark none.
  for (const { nodes } of [...slideMaster, ...slideLayouts])
    for (const node of nodes)
      if (!node.source['p:nvSpPr']?.['p:nvPr']?.['p:ph']) node.userDrawn = true
  for (const { nodes } of [...slides, ...slideMaster, ...slideLayouts]) {
    alignText(nodes)
    replaceShapes(nodes)
    if (!wps) placeGrouped(nodes)
  }
  const pace = createPacer()
  for (const [index, slide] of slides.entries()) {
    const { source, slideLayout } = slide
    deck.htmlRender.renderSlide(index)
    const drawn = deck.wrapper.lastElementChild!
    stretchPicture(
      [slide, slideLayout, slide.slideMaster].map((part) => part.background),
      drawn,
    )
    const isBare = hidesMaster(source['p:sld'])
    if (isBare) drawn.querySelector('.slide-layout-wrapper')?.remove()
    if (isBare || hidesMaster(slideLayout.source['p:sldLayout']))
      drawn.querySelector('.slide-master-wrapper')?.remove()
    // The square stands for every bullet that the renderer doesn't know, and nearly all are round.
    for (const bullet of drawn.querySelectorAll('span[style*="margin-right: 10px"]'))
      if (bullet.textContent === '■') bullet.textContent = '•'
    await pace()
  }
}
