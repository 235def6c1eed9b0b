import createPurifier from 'dompurify'
import { paintedAddress } from '../../../../shared/drawings/paintedAddress'
import { paintStyles } from '../../../markdown/drawings/styleAddresses'

const SAFE_LINK_RE = /^(?:https?:|mailto:|tel:)/i

/** Of what a shape of a document brings along, only this can't hold up the window. */
const SHAPE_STYLE_RE =
  /^(?:position|float|display|visibility|z-index|left|top|right|bottom|width|height|text-align|(?:margin|padding|border|outline|background)-.+)$/

function calm(shape: SVGElement): void {
  for (const name of Array.from(shape.style))
    if (!SHAPE_STYLE_RE.test(name)) shape.style.removeProperty(name)
  for (const { name, value } of Array.from(shape.attributes))
    if (name !== 'style' && value.includes('url(')) shape.removeAttribute(name)
}

let purifier: ReturnType<typeof createPurifier> | undefined

function startPurifier() {
  const started = createPurifier(window)
  started.addHook('afterSanitizeAttributes', (node) => {
    if (node.matches('img[src]'))
      node.setAttribute('src', paintedAddress(node.getAttribute('src')!))
    if (node instanceof SVGElement) calm(node)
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
    USE_PROFILES: { html: true, svg: true, mathMl: true },
    ADD_TAGS: ['style', 'foreignObject'],
    ADD_ATTR: ['target'],
    HTML_INTEGRATION_POINTS: { foreignobject: true },
    FORBID_TAGS: ['form', 'button', 'select', 'textarea', 'input', 'dialog', 'iframe'],
    FORBID_ATTR: ['popover', 'ping', 'srcset'],
  })
  paintStyles(tree)
}
