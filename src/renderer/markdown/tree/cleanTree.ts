import createPurifier from 'dompurify'
import { myWhiteList } from '../parser/chatPolicy'
import { keepLoadableStyles } from './keepLoadableStyles'

const CHECK_BOX = 'input'
/** What moves or embeds foreign markup in a drawing. */
const REFUSED_TAGS = ['animate', 'animateTransform', 'foreignObject']
const PREFIX = 'user-content-'
const REFERENCE_RE = /url\(\s*(["']?)#/gi

/** Ids get a prefix, so that no text can pose as a part of the page; what names them follows. */
function renameReferences(element: Element): void {
  for (const { name, value } of Array.from(element.attributes))
    if (/^(xlink:)?href$/.test(name) && value.startsWith('#') && value.length > 1)
      element.setAttribute(name, `#${PREFIX}${value.slice(1)}`)
    else if (value.includes('url('))
      element.setAttribute(name, value.replace(REFERENCE_RE, `url($1#${PREFIX}`))
}

const isOwnCopy = (element: Element) =>
  (element.getAttribute('href') ?? element.getAttribute('xlink:href'))?.startsWith('#')

function createCleaner() {
  const purifier = createPurifier(window)
  purifier.setConfig({
    ALLOWED_TAGS: [...Object.keys(myWhiteList), CHECK_BOX, '#text'],
    FORBID_TAGS: REFUSED_TAGS,
    FORBID_ATTR: ['popover'],
    ADD_ATTR: ['target', 'controlslist'],
    SANITIZE_NAMED_PROPS: true,
    IN_PLACE: true,
  })
  purifier.addHook('afterSanitizeAttributes', (element) => {
    if (element.localName === CHECK_BOX && element.getAttribute('type') !== 'checkbox')
      return element.remove()
    if (element.localName === 'use' && !isOwnCopy(element)) return element.remove()
    keepLoadableStyles(element)
    renameReferences(element)
  })
  return purifier
}

let cleaner: ReturnType<typeof createCleaner> | undefined

/** The tree that this markup describes, without anything that runs, frames, sends or poses as the page. */
export function cleanTree(html: string): Element {
  cleaner ??= createCleaner()
  // Nothing in a template is alive, and it costs far less than a document for each block.
  const { content } = document.createElement('template')
  const tree = content.appendChild(content.ownerDocument.createElement('div'))
  tree.innerHTML = html
  cleaner.sanitize(tree)
  return tree
}
