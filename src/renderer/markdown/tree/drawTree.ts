import { h } from 'vue'
import type { VNode } from 'vue'
import MdDrawing from '../drawings/MdDrawing.vue'
import { isPlainDrawing } from '../../../shared/drawings/isPlainDrawing'
import { drawCode } from './drawCode'
import { drawImage } from './drawImage'
import { drawMedia } from './drawMedia'
import { drawText } from './drawText'

/** Elements that are drawn by a component of ours. */
const COMPONENTS: Record<string, (element: Element) => VNode | undefined> = {
  img: (element) => drawImage(element.getAttribute('src') ?? ''),
  pre: drawCode,
  svg: (drawing) =>
    isPlainDrawing(new XMLSerializer().serializeToString(drawing))
      ? undefined
      : h(MdDrawing, { drawing }),
  video: drawMedia,
  audio: drawMedia,
}

/** "^" makes each an attribute, whatever the name would mean to a component or a property. */
const attributesOf = (element: Element) =>
  Object.fromEntries([...element.attributes].map(({ name, value }) => [`^${name}`, value]))

type Drawn = (VNode | string)[]

/** Further nodes at the end of an element. */
interface Addition {
  place: Element
  nodes: VNode[]
}

function drawNode(node: ChildNode, addition?: Addition): Drawn {
  if (!(node instanceof Element)) return drawText(node)
  const own = COMPONENTS[node.localName]?.(node)
  return [own ?? h(node.localName, attributesOf(node), drawTree(node, addition))]
}

/** Draws clean markup so that Vue changes a growing text in place, and pictures and open parts stay as they are. */
export function drawTree(parent: Element, addition?: Addition): Drawn {
  const nodes = [...parent.childNodes].flatMap((node) => drawNode(node, addition))
  return parent === addition?.place ? [...nodes, ...addition.nodes] : nodes
}
