import { myWhiteList } from '../parser/chatPolicy'
import { unsealAll } from '../parser/sealedText'
import { paintStyles } from '../drawings/styleAddresses'
import { createCleaner } from './createCleaner'
import { keepLoadable } from './keepLoadable'
import { nameGradients } from './nameGradients'

const CHECK_BOX = 'input'
const PREFIX = 'user-content-'
const REFERENCE_RE = /url\(\s*(["']?)#/gi

/** Ids get a prefix, so that no text can pose as a part of the page; what names them follows. */
function renameReferences(element: Element): void {
  for (const { name, value } of Array.from(element.attributes))
    if (/^(?:xlink:)?href$/.test(name) && /^#./.test(value))
      element.setAttribute(name, `#${PREFIX}${value.slice(1)}`)
    else if (value.includes('url('))
      element.setAttribute(name, value.replace(REFERENCE_RE, `url($1#${PREFIX}`))
}

/** Before they are judged, addresses and drawings have to be what they will be. */
function unsealElement(element: Element): void {
  for (const { name, value } of Array.from(element.attributes ?? [])) {
    const text = unsealAll(value)
    if (text !== value) element.setAttribute(name, text)
  }
  if (element instanceof SVGElement)
    for (const node of element.childNodes)
      if (node instanceof Text) node.data = unsealAll(node.data)
}

const isRefused = (element: Element) =>
  element.localName === CHECK_BOX && element.getAttribute('type') !== 'checkbox'

function outermostOf(element: HTMLElement): HTMLElement {
  const parent = element.parentElement
  return parent?.parentElement ? outermostOf(parent) : element
}

/** What a text places elsewhere would cover the rest of it; it gets no further than its own block. */
function keepInPlace(element: HTMLElement): void {
  const { style } = element
  if (style.position === 'fixed') style.removeProperty('position')
  if (style.position !== 'absolute') return
  const block = outermostOf(element)
  if (block === element) style.removeProperty('position')
  else block.style.position ||= 'relative'
}

const clean = createCleaner(
  {
    ALLOWED_TAGS: [...Object.keys(myWhiteList), CHECK_BOX, '#text'],
    FORBID_TAGS: ['animate', 'animateTransform', 'foreignObject'],
    SANITIZE_NAMED_PROPS: true,
  },
  (element) => {
    if (isRefused(element)) return element.remove()
    if (!element.hasAttributes()) return
    if (element.localName !== 'img') keepLoadable(element)
    renameReferences(element)
    keepInPlace(element as HTMLElement)
  },
  unsealElement,
)

/** For what the parser made of an agent's text. Pictures keep any address: they are loaded by us. */
export function cleanText(markup: string, parent?: string): HTMLElement {
  const tree = clean(markup, parent)
  paintStyles(tree)
  tree.querySelectorAll('svg:not(svg svg)').forEach(nameGradients)
  return tree
}
