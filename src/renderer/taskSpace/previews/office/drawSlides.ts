import { materializeSlideNodes, renderSlide } from '@aiden0z/pptx-renderer'
import type { PresentationData, SlideData } from '@aiden0z/pptx-renderer'
import { t } from '../../../i18n'
import { element } from '../../../ui/element'
import { createPacer } from '../text/createPacer'
import { ArrangedCharts } from './charts/arrangeCharts'
import { numberLists } from './numberLists'
import { markShrinkingTexts, shrinkTexts } from './shrinkTexts'
import { writeSigns } from './writeSigns'

/** Slides are drawn at this width, and made smaller where there is less room. */
export const SLIDE_WIDTH = 960

/** What the renderer writes in the place of something that it can't draw. */
const NOTE =
  /^(?:Image not found|No image data|Missing image reference|.*Unsupported format: \w+|Chart not found|Render Error)$/u

function translateNotes(slide: HTMLElement): void {
  for (const note of slide.querySelectorAll('div[style*="dashed"]'))
    if (NOTE.test(note.textContent)) {
      note.replaceChildren(t('taskSpace.notDrawn'))
      note.classList.add('undrawn')
    }
}

/** The renderer takes a place for any content for that of the title, where lists have no bullets. */
const nameContents = (slide: string) => slide.replaceAll('<p:ph/>', '<p:ph type="obj"/>')

/** Changes a slide's markup once the renderer has read it, which is long for some. */
function mendTexts(deck: PresentationData, slide: SlideData): void {
  materializeSlideNodes(deck, slide)
  const markup = slide.nodes[0]?.source.element?.ownerDocument
  if (!markup) return
  numberLists(markup)
  markShrinkingTexts(markup)
}

/** Their rows grow with what stands in them, past the height that the deck gives. */
function showWholeTables(slide: HTMLElement): void {
  for (const table of slide.querySelectorAll('table'))
    table.parentElement!.style.overflow = 'visible'
}

/** Draws a deck slide by slide, so that a long one never holds up the page. */
export async function drawSlides(
  deck: PresentationData,
  place: ParentNode,
  closed: AbortSignal,
): Promise<void> {
  const scale = SLIDE_WIDTH / deck.width
  const mediaUrlCache = new Map<string, string>()
  closed.addEventListener('abort', () => {
    for (const url of mediaUrlCache.values()) URL.revokeObjectURL(url)
  })
  const chartInstances = new ArrangedCharts()
  const pace = createPacer()
  for (const slide of deck.slides) {
    if (slide.sourceXml) slide.sourceXml = nameContents(writeSigns(slide.sourceXml))
    mendTexts(deck, slide)
    const drawn = renderSlide(deck, slide, { mediaUrlCache, chartInstances, pdfjs: false })
    closed.addEventListener('abort', () => drawn.dispose())
    translateNotes(drawn.element)
    showWholeTables(drawn.element)
    drawn.element.style.transform = `scale(${scale})`
    const frame = element('section', 'slide', {}, drawn.element)
    frame.style.height = `${deck.height * scale}px`
    place.append(frame)
    shrinkTexts(frame)
    await pace()
    if (closed.aborted) return
  }
}
