import { element } from '../../../ui/element'
import { drawPreview } from '../frame/header'
import { onceGone } from '../frame/onceGone'
import { isStale } from '../panel'
import type { PreviewState } from '../types'
import { createDocumentRoot } from './documentRoot'
import { fitWidth } from './fitWidth'
import { prepareDocx } from './prepareDocx'
import htmlStyles from './convertedDocument.css?inline'
import { scrubOffice } from './scrubOffice'
import './previewOffice.css'

type Bytes = Uint8Array<ArrayBuffer>

/** With its pages, fonts and colours. */
async function drawPages(bytes: Bytes): Promise<HTMLElement> {
  const { renderAsync } = await import('docx-preview')
  const mount = document.createElement('div')
  await renderAsync(await prepareDocx(bytes), mount, mount, {
    inWrapper: true,
    useBase64URL: true,
    // HTML inside a document would get a frame of the page's own origin.
    renderAltChunks: false,
  })
  if (!mount.querySelector('section')) throw new Error('The document has no page')
  return mount
}

/** Its text, tables and pictures alone. */
async function drawText(bytes: Bytes): Promise<HTMLElement> {
  const { default: mammoth } = await import('mammoth')
  const { value } = await mammoth.convertToHtml({ arrayBuffer: bytes.buffer })
  const { content } = document.createElement('template')
  const text = content.appendChild(content.ownerDocument.createElement('article'))
  text.innerHTML = value || '<p>文档为空或未提取到可读内容</p>'
  text.prepend(element('style', '', {}, htmlStyles))
  return text
}

async function draw(bytes: Bytes): Promise<HTMLElement> {
  try {
    return await drawPages(bytes)
  } catch (error) {
    console.warn('[taskSpace] the document is shown without its pages:', error)
    return drawText(bytes)
  }
}

/** False when the file is no document that can be shown. */
export async function tryRenderPreviewDocx(
  state: PreviewState,
  path: string,
  bytes: Bytes,
): Promise<boolean> {
  try {
    const drawn = await draw(bytes)
    if (isStale(state, path)) return true
    scrubOffice(drawn)
    const { host, shadow } = createDocumentRoot('task-space__document')
    shadow.append(drawn)
    const body = element('div', 'task-space__preview-body is-document', { tabindex: '0' }, host)
    drawPreview(state.previewEl!, path, [body])
    onceGone(body, state.previewEl!, fitWidth(body, host, host.scrollWidth))
    return true
  } catch (error) {
    console.warn('[taskSpace] the document was not drawn:', error)
    return isStale(state, path)
  }
}
