import { highlightElement } from '../../../markdown/highlight/highlightElement'
import { element } from '../../../ui/element'
import { copyCodeOnClick, parseMarkdown, renderMathIn, tryRenderMermaidBlock } from '../../markdown'
import { containerTaskId, drawPreview } from '../frame/header'
import { sealContent } from '../frame/sealContent'
import { enhancePreviewLinks } from './enhancePreviewLinks'
import { ownIds } from './ownIds'
import { placePictures } from './placePictures'
import '../../../markdown/formulas/formula.css'
import '../../../markdown/highlight/highlight.css'
import '../../../markdown/markdown.css'
import './previewMarkdown.css'

/** Read into a template, where no picture loads before its address is right. */
function readMarkup(markup: string, taskId: string, path: string): DocumentFragment {
  const { content } = document.createElement('template')
  const holder = content.ownerDocument.createElement('div')
  holder.innerHTML = markup
  content.append(...holder.childNodes)
  ownIds(content)
  placePictures(content, taskId, path)
  return content
}

/** Shows a Markdown file as it is meant to look. */
export async function renderPreviewMarkdown(
  container: Element,
  path: string,
  content: string,
): Promise<void> {
  const text = element('div', 'task-space__preview-markdown markdown', {})
  text.append(readMarkup(parseMarkdown(content), containerTaskId(container) ?? '', path))
  enhancePreviewLinks(text)
  copyCodeOnClick(text)
  sealContent(text)
  const body = element('div', 'task-space__preview-body is-markdown', { tabindex: '0' }, text)
  drawPreview(container, path, [body])
  for (const code of text.querySelectorAll('pre code')) void highlightElement(code)
  await renderMathIn(text)
  for (const block of text.querySelectorAll<HTMLElement>('.chat-md__mermaid'))
    await tryRenderMermaidBlock(block)
}
