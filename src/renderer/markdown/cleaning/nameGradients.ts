import { hashContent } from '../../../shared/hashContent'

/** Without anything that could take long to paint. */
const GRADIENTS = ':is(linearGradient, radialGradient)[id]:not(:has(:not(stop)))'
const REFERENCE_RE = /(url\(\s*["']?#)([^"')]*)/g

/**
 * Has a drawing show its own gradients, where the page would show the first that has the same name. They
 * also keep that name, for drawings beside it that have none.
 */
export function nameGradients(drawing: Element): void {
  const names = new Map<string, string>()
  for (const gradient of drawing.querySelectorAll(GRADIENTS)) {
    const own = gradient.cloneNode(true) as Element
    own.id = `${gradient.id}-${hashContent(gradient.outerHTML)}`
    names.set(gradient.id, own.id)
    gradient.after(own)
  }
  if (names.size === 0) return
  for (const shape of drawing.querySelectorAll('*'))
    for (const { name, value } of Array.from(shape.attributes))
      if (value.includes('url('))
        shape.setAttribute(
          name,
          value.replace(REFERENCE_RE, (_, start, id) => start + (names.get(id) ?? id)),
        )
}
