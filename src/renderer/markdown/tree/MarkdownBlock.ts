import { defineComponent } from 'vue'
import { provideIsGrowing } from '../isGrowing'
import { addCursor } from './addCursor'
import { cleanText } from '../cleaning/cleanText'
import { drawTree } from './drawTree'

/** A paragraph, list, table ... of a text; it is drawn again only when its own markup changes. */
export default defineComponent({
  props: { html: { type: String, required: true }, isGrowing: Boolean },
  setup(props) {
    provideIsGrowing(() => props.isGrowing)
    return () => {
      const tree = cleanText(props.html)
      if (props.isGrowing) addCursor(tree)
      return drawTree(tree)
    }
  },
})
