import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { onceGone } from '../frame/onceGone'
import { isStale } from '../panel'
import type { PreviewState } from '../types'
import { checkPPTXFile } from './checkPPTXFile'
import { createDocumentRoot } from './documentRoot'
import { drawSlides } from './drawSlides'
import { fitWidth } from './fitWidth'
import { scrubOffice } from './scrubOffice'
import './previewOffice.css'

/** Slides are drawn at this width, and made smaller where there is less room. */
const PPTX_BASE_WIDTH = 960

/** False when the file holds no slide that can be shown. */
export async function tryRenderPreviewPptxSlides(
  state: PreviewState,
  path: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<boolean> {
  try {
    const { init } = await import('pptx-preview')
    const mount = element('div', '', {})
    const deck = init(mount, { width: PPTX_BASE_WIDTH })
    await drawSlides(deck, (await checkPPTXFile(bytes)).buffer)
    const isWanted = !isStale(state, path)
    if (!isWanted || deck.slideCount === 0) {
      deck.destroy()
      return !isWanted
    }
    scrubOffice(mount)
    const { host, shadow } = createDocumentRoot('task-space__slides')
    shadow.append(mount)
    const body = element('div', 'task-space__preview-body is-slides', { tabindex: '0' }, host)
    drawPreview(state.previewEl!, path, [body])
    const fitting = fitWidth(body, host, PPTX_BASE_WIDTH)
    onceGone(body, state.previewEl!, () => {
      fitting.end()
      deck.destroy()
    })
    return true
  } catch (error) {
    console.warn('[taskSpace] the slides were not drawn:', error)
    return isStale(state, path)
  }
}
