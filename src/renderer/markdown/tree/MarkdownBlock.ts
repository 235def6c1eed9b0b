import { defineComponent } from 'vue'
import { cleanTree } from './cleanTree'
import { drawTree } from './drawTree'

/** A paragraph, list, table ... of a text; it is drawn again only when its own markup changes. */
export default defineComponent({
  props: { html: { type: String, required: true } },
  setup: (props) => () => drawTree(cleanTree(props.html)),
})
