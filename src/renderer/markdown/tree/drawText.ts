import { h } from 'vue'
import type { VNode } from 'vue'
import MdFormula from '../formulas/MdFormula.vue'
import { SANDBOX_IMAGE_PATH_RE } from '../images/codeImages'
import MdImage from '../images/MdImage.vue'
import { splitAtSealed, unsealAll } from '../parser/sealedText'

/** Here a formula stands as its source, and a path as the word that it is. */
const PLAIN_TEXT_PLACES = 'a, code, pre, svg'

/** A path in a sentence gives way to its picture, if there is one. */
const drawPaths = (text: string): (VNode | string)[] =>
  text
    .split(SANDBOX_IMAGE_PATH_RE)
    .map((piece, index) =>
      index % 2 ? h(MdImage, { url: piece, optional: true }, () => piece) : piece,
    )

export function drawText(node: ChildNode): (VNode | string)[] {
  const text = node.textContent ?? ''
  if (node.parentElement?.closest(PLAIN_TEXT_PLACES)) return [unsealAll(text)]
  return splitAtSealed(text).flatMap((piece, index) =>
    index % 2 ? [h(MdFormula, { source: piece })] : drawPaths(piece),
  )
}
