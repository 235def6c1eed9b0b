import { highlightElement } from '../../../markdown/highlight/highlightElement'
import { element } from '../../../ui/element'
import { copyCodeOnClick, parseInPieces, renderMathIn, tryRenderMermaidBlock } from '../../markdown'
import { drawPreview } from '../frame/header'
import { sealContent } from '../frame/sealContent'
import { panel } from '../panel'
import { afterFrame } from '../text/afterFrame'
import { enhancePreviewLinks } from './enhancePreviewLinks'
import { ownIds } from './ownIds'
import { placePictures } from './placePictures'
import '../../../markdown/formulas/formula.css'
import '../../../markdown/highlight/highlight.css'
import '../../../markdown/markdown.css'
import './previewMarkdown.css'

/** Read into a template, where no picture loads before its address is right. */
function readMarkup(markup: string, container: Element, path: string): DocumentFragment {
  const { content } = document.createElement('template')
  const holder = content.ownerDocument.createElement('div')
  holder.innerHTML = markup
  content.append(...holder.childNodes)
  ownIds(content)
  const state = panel().findState(container)
  if (state) placePictures(content, state, path)
  return content
}

function createText(path: string): HTMLElement {
  const text = element('div', 'task-space__preview-markdown markdown', {})
  enhancePreviewLinks(text, path)
  copyCodeOnClick(text)
  sealContent(text)
  return text
}

/** Shows a Markdown file as it is meant to look, a piece of it in each frame. */
export async function renderPreviewMarkdown(
  container: Element,
  path: string,
  content: string,
): Promise<void> {
  const text = createText(path)
  const equations = { count: 0 }
  const formulas: Promise<void>[] = []
  const before = container.firstChild
  for await (const markup of parseInPieces(content)) {
    if (!text.isConnected) {
      // Another file has been opened since.
      if (container.firstChild !== before || text.childNodes.length > 0) return
      const body = element('div', 'task-space__preview-body is-markdown', { tabindex: '0' }, text)
      drawPreview(container, path, [body])
    }
    const piece = readMarkup(markup, container, path)
    for (const code of piece.querySelectorAll('pre code')) void highlightElement(code)
    formulas.push(renderMathIn(piece, equations))
    // A formula that is set later moves only what stands in its piece.
    text.append(element('div', 'task-space__markdown-piece', {}, piece))
    await afterFrame()
  }
  await Promise.all(formulas)
  for (const block of text.querySelectorAll<HTMLElement>('.chat-md__mermaid'))
    await tryRenderMermaidBlock(block)
}
