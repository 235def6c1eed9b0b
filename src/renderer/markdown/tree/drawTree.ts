import { h } from 'vue'
import type { VNode } from 'vue'
import MdImage from '../images/MdImage.vue'
import { drawCode } from './drawCode'

/** Elements that are drawn by a component of ours. */
const COMPONENTS: Record<string, (element: Element) => VNode | undefined> = {
  img: (element) => h(MdImage, { url: element.getAttribute('src') ?? '' }),
  pre: drawCode,
}

/** "^" makes each an attribute, whatever the name would mean to a component or a property. */
const attributesOf = (element: Element) =>
  Object.fromEntries([...element.attributes].map(({ name, value }) => [`^${name}`, value]))

function drawNode(node: ChildNode): VNode | string {
  if (!(node instanceof Element)) return node.textContent ?? ''
  return (
    COMPONENTS[node.localName]?.(node) ??
    h(node.tagName.toLowerCase(), attributesOf(node), drawTree(node))
  )
}

/** Draws clean markup so that Vue changes a growing text in place, and pictures and open parts stay as they are. */
export const drawTree = (parent: ParentNode & Node): (VNode | string)[] =>
  [...parent.childNodes].map(drawNode)
