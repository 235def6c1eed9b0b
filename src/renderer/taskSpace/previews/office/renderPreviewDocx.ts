import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { onceGone } from '../frame/onceGone'
import { isStale } from '../panel'
import { afterFrame } from '../text/afterFrame'
import type { PreviewState } from '../types'
import { createDocumentRoot } from './documentRoot'
import { drawPages } from './drawPages'
import { fitWidth } from './fitWidth'
import htmlStyles from './convertedDocument.css?inline'
import { scrubOffice } from './scrubOffice'
import './previewOffice.css'

type Bytes = Uint8Array<ArrayBuffer>

/** Its text, tables and pictures alone. */
async function drawText(bytes: Bytes): Promise<HTMLElement> {
  const { default: mammoth } = await import('mammoth')
  const { value } = await mammoth.convertToHtml({ arrayBuffer: bytes.slice().buffer })
  const { content } = document.createElement('template')
  const text = content.appendChild(content.ownerDocument.createElement('article'))
  text.innerHTML = value || '<p>文档为空或未提取到可读内容</p>'
  text.prepend(element('style', '', {}, htmlStyles))
  scrubOffice(text)
  return text
}

const POINTS_TO_PIXELS = 4 / 3
const MARGINS = 48
const widthOf = (page: HTMLElement) =>
  Number.parseFloat(page.style.width) * POINTS_TO_PIXELS + MARGINS

/** Adds the further pages of a long document, one part in each frame. */
async function addPages(
  drawn: HTMLElement,
  parts: AsyncIterable<HTMLElement[]>,
  { widen }: ReturnType<typeof fitWidth>,
): Promise<void> {
  await afterFrame()
  for await (const pages of parts) {
    if (!drawn.isConnected) return
    drawn.querySelector('.docx-wrapper')!.append(...pages)
    for (const page of pages) widen(widthOf(page))
    await afterFrame()
  }
}

/** False when the file is no document that can be shown. */
export async function tryRenderPreviewDocx(
  state: PreviewState,
  path: string,
  bytes: Bytes,
): Promise<boolean> {
  async function drawWithoutPages(error: unknown): Promise<HTMLElement> {
    console.warn('[taskSpace] the document is shown without its pages:', error)
    return drawText(bytes)
  }
  try {
    const closed = new AbortController()
    const parts = drawPages(bytes, closed.signal)
    const first = parts.next().then(({ value }) => value![0]!)
    const drawn = await first.catch(drawWithoutPages)
    if (isStale(state, path)) return true
    const { host, shadow } = createDocumentRoot('task-space__document')
    shadow.append(drawn)
    const body = element('div', 'task-space__preview-body is-document', { tabindex: '0' }, host)
    drawPreview(state.previewEl!, path, [body])
    const fitting = fitWidth(body, host, host.scrollWidth)
    onceGone(body, state.previewEl!, () => {
      fitting.end()
      closed.abort()
    })
    addPages(drawn, parts, fitting).catch(async (error) =>
      drawn.replaceWith(await drawWithoutPages(error)),
    )
    return true
  } catch (error) {
    console.warn('[taskSpace] the document was not drawn:', error)
    return isStale(state, path)
  }
}
