import createPurifier from 'dompurify'
import { paintedAddress } from '../../../../shared/drawings/paintedAddress'
import { paintDrawings } from '../../../markdown/drawings/paintDrawings'

const SAFE_LINK_RE = /^(?:https?:|mailto:|tel:)/i

let purifier: ReturnType<typeof createPurifier> | undefined

function startPurifier() {
  const started = createPurifier(window)
  started.addHook('afterSanitizeAttributes', (node) => {
    if (node.matches('img[src]'))
      node.setAttribute('src', paintedAddress(node.getAttribute('src')!))
    const link = node.getAttribute('href') ?? node.getAttribute('xlink:href')
    if (!link || !node.matches('a') || link.startsWith('#')) return
    if (SAFE_LINK_RE.test(link)) {
      node.setAttribute('target', '_blank')
      node.setAttribute('rel', 'noopener')
    } else node.removeAttribute('href')
  })
  return started
}

/** Takes everything out of a drawn document that runs, frames or sends; its styles stay. */
export function scrubOffice(tree: HTMLElement): void {
  purifier ??= startPurifier()
  purifier.sanitize(tree, {
    IN_PLACE: true,
    USE_PROFILES: { html: true, svg: true, svgFilters: true, mathMl: true },
    ADD_TAGS: ['style', 'use', 'foreignObject'],
    ADD_ATTR: ['target'],
    HTML_INTEGRATION_POINTS: { foreignobject: true },
    FORBID_TAGS: ['form', 'button', 'select', 'textarea', 'input', 'dialog', 'iframe'],
    FORBID_ATTR: ['popover', 'ping', 'srcset'],
  })
  paintDrawings(tree)
}
