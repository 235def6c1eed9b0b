import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { onceGone } from '../frame/onceGone'
import { isStale } from '../panel'
import type { PreviewState } from '../types'
import { createDocumentRoot } from './documentRoot'
import { drawSlides, SLIDE_WIDTH } from './drawSlides'
import { fitWidth } from './fitWidth'
import { readDeck } from './readDeck'
import './previewOffice.css'

/** False when the file holds no slide that can be shown. */
export async function tryRenderPreviewPptxSlides(
  state: PreviewState,
  path: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<boolean> {
  try {
    const deck = await readDeck(bytes)
    if (isStale(state, path)) return true
    if (deck.slides.length === 0) return false
    const { host, shadow } = createDocumentRoot('task-space__slides')
    const body = element('div', 'task-space__preview-body is-slides', { tabindex: '0' }, host)
    drawPreview(state.previewEl!, path, [body])
    const fitting = fitWidth(body, host, SLIDE_WIDTH)
    const ended = new AbortController()
    onceGone(body, state.previewEl!, () => {
      fitting.end()
      ended.abort()
    })
    await drawSlides(deck, shadow, ended.signal)
    return true
  } catch (error) {
    console.warn('[taskSpace] the slides were not drawn:', error)
    return isStale(state, path)
  }
}
