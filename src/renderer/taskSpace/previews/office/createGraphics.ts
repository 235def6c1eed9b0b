import type JSZip from 'jszip'
import { attributeOf } from '../../../../shared/word/attributeOf'
import { eachElement } from '../../../../shared/word/eachElement'
import { t } from '../../../i18n'
import { element } from '../../../ui/element'
import type { Graphic } from './drawGraphic'

/** Stands before the number of a graphic, where that belongs. */
const MARK = '\uf8fd'
const EMU_PER_PIXEL = 9525

const tagIn = (markup: string, name: string) =>
  new RegExp(`<(?:${name})\\s[^<>]*>`).exec(markup)?.[0] ?? ''

/** Charts and diagrams of a document, which its renderer leaves out and that of slides knows. */
export function createGraphics(document: JSZip, closed: AbortSignal) {
  const graphics: Graphic[] = []
  const waiting: [place: Element, graphic: Graphic][] = []

  function keepPlace(mark: Text): void {
    const graphic = graphics[Number(mark.data.slice(1))]!
    const place = element('span', 'graphic', {})
    place.style.width = `${graphic.width / EMU_PER_PIXEL}px`
    place.style.height = `${graphic.height / EMU_PER_PIXEL}px`
    mark.replaceWith(place)
    waiting.push([place, graphic])
  }

  async function drawOne(place: Element, graphic: Graphic): Promise<void> {
    const { drawGraphic } = await import('./drawGraphic')
    const drawn = await drawGraphic(document, graphic)
    if (closed.aborted) return drawn.dispose()
    closed.addEventListener('abort', () => drawn.dispose())
    place.append(drawn.element)
  }

  return {
    mark: (markup: string): string =>
      eachElement(markup, 'w:drawing', (drawing) => {
        const reference = tagIn(drawing, 'c:chart|dgm:relIds')
        if (!reference || drawing.includes('txbxContent')) return drawing
        const extent = tagIn(drawing, 'wp:extent')
        const number = graphics.push({
          reference,
          kind: attributeOf(tagIn(drawing, 'a:graphicData'), 'uri') ?? '',
          width: Number(attributeOf(extent, 'cx')),
          height: Number(attributeOf(extent, 'cy')),
        })
        return `<w:t>${MARK}${number - 1}</w:t>`
      }),

    place(drawn: Element): void {
      if (graphics.length === 0) return
      const texts = drawn.ownerDocument.createTreeWalker(drawn, NodeFilter.SHOW_TEXT)
      const marks: Text[] = []
      while (texts.nextNode())
        if ((texts.currentNode as Text).data.startsWith(MARK)) marks.push(texts.currentNode as Text)
      marks.forEach(keepPlace)
    },

    /** Once their places are on the page, since charts measure them. */
    async draw(): Promise<void> {
      for (const [place, graphic] of waiting.splice(0))
        await drawOne(place, graphic).catch((error) => {
          console.warn('[taskSpace] a graphic was not drawn:', error)
          place.classList.add('undrawn')
          place.append(t('taskSpace.notDrawn'))
        })
    },
  }
}
