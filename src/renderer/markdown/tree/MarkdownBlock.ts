import { defineComponent, h } from 'vue'
import type { VNode } from 'vue'
import { cleanText } from '../cleaning/cleanText'
import { provideIsGrowing } from '../isGrowing'
import { splitPieces } from '../parser/pieces'
import { addCursor } from './addCursor'
import { drawTree } from './drawTree'

/** A paragraph, list, table ... of a text; it is drawn again only when its own markup changes. */
const MarkdownBlock = defineComponent({
  props: {
    html: { type: String, required: true },
    isGrowing: Boolean,
    /** What it stands in. */
    parent: { type: String, default: 'div' },
  },
  setup(props) {
    provideIsGrowing(() => props.isGrowing)

    function drawPieces(pieces: string[], parent: string): VNode[] {
      const isGrowing = (index: number) => props.isGrowing && index === pieces.length - 1
      return pieces.map((html, index) =>
        h(MarkdownBlock, { key: index, html, parent, isGrowing: isGrowing(index) }),
      )
    }

    return (): (VNode | string)[] => {
      const [start, ...pieces] = splitPieces(props.html)
      const tree = cleanText(start!, props.parent)
      if (pieces.length === 0) {
        if (props.isGrowing) addCursor(tree)
        return drawTree(tree)
      }
      let place: Element = tree
      while (place.lastElementChild) place = place.lastElementChild
      return drawTree(tree, { place, nodes: drawPieces(pieces, place.localName) })
    }
  },
})

export default MarkdownBlock
