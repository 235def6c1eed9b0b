/*
 * Gives Markdown that already stands in the page its behaviour: images, diagrams, sounds, formulas
 * and file links. Marks in data attributes let it run repeatedly without binding an image or a
 * diagram twice. While the root has the streaming class, diagrams and sounds wait for a later run
 * without it.
 */
import { element, symbol } from '../../../ui/element'
import { tryRenderMermaidBlock } from '../diagrams/tryRenderMermaidBlock'
import { enhanceFilePathLinks } from '../fileLinks/enhanceFilePathLinks'
import { filterFileLinksToWorkspace } from '../fileLinks/filterFileLinksToWorkspace'
import { renderMathIn } from '../formulas/renderMathIn'
import { enhanceAudioElements } from './enhanceAudioElements'

const PLAIN_IMAGES = '.chat-msg__avatar, .msg-attachment-chip, .sdx-lightbox'

function enhanceImage(image: HTMLImageElement): void {
  image.dataset.mdEnhanced = '1'
  // Such images are marked but get neither the zoom nor the error notice.
  if (image.closest(PLAIN_IMAGES)) return
  image.classList.add('chat-md__img')
  image.style.cursor = 'zoom-in'
  image.addEventListener('click', (event) => {
    event.preventDefault()
    // Keeps the link listener on the document from acting too when the image stands inside a link.
    event.stopPropagation()
    const address = image.currentSrc || image.src
    if (address) window.open(address, '_blank')
  })
  image.addEventListener('error', () => {
    // A new address can fail again on the same image, which would add a second notice.
    if (image.dataset.mdError) return
    image.dataset.mdError = '1'
    image.style.display = 'none'
    const text = element('span', '', {}, '图片加载失败')
    image.after(element('span', 'chat-md__img-error', {}, symbol('broken_image'), text))
  })
}

/** Brings inserted Markdown to life. May run again over the same element after more has come. */
export function enhanceRenderedMarkdown(root?: Element | null): void {
  if (!root) return
  for (const image of root.querySelectorAll<HTMLImageElement>('img:not([data-md-enhanced])'))
    enhanceImage(image)
  const isStreaming = root.classList.contains('chat-msg__text--streaming')
  for (const block of root.querySelectorAll<HTMLElement>('.chat-md__mermaid')) {
    if (!block.dataset.mdEnhanced)
      block.addEventListener('click', () => void tryRenderMermaidBlock(block))
    block.dataset.mdEnhanced = '1'
    // Stands outside the check of the mark, so a block marked while streaming is still drawn
    // afterwards. Until then a click draws it.
    if (!isStreaming) void tryRenderMermaidBlock(block)
  }
  if (!isStreaming) enhanceAudioElements(root)
  void renderMathIn(root)
  // Must come before the filter, which collects its links as soon as it is called.
  enhanceFilePathLinks(root)
  void filterFileLinksToWorkspace(root)
}
