import {
  $getRoot,
  $getSelection,
  $isLineBreakNode,
  $isRangeSelection,
  $isTextNode,
  RootNode,
} from 'lexical'
import type { LexicalEditor, LexicalNode, PointType } from 'lexical'
import { cutText } from '../../../shared/text/cutText'
import { $projectState, $visitNodes } from './projectState'

/** The node that holds the character before a caret. */
function $leafBefore(caret: PointType): LexicalNode | null {
  const node = caret.getNode()
  return $isTextNode(node) ? node : node.getChildAtIndex(caret.offset - 1)
}

/** Takes away characters before the caret, where the last ones were written; chips stay. */
function $cutBeforeCaret(count: number): void {
  const leaves: LexicalNode[] = []
  $visitNodes($getRoot(), (node) => {
    if ($isTextNode(node) || $isLineBreakNode(node)) leaves.push(node)
  })
  const selection = $getSelection()
  const caret = ($isRangeSelection(selection) ? selection : $getRoot().selectEnd()).focus
  const { key, offset } = caret
  const last = $leafBefore(caret)
  let left = count
  for (const leaf of leaves.slice(0, leaves.findIndex((one) => one.is(last)) + 1).toReversed()) {
    if (left <= 0) return
    if (!$isTextNode(leaf)) {
      leaf.remove()
      left--
      continue
    }
    const end = leaf.getKey() === key ? offset : leaf.getTextContentSize()
    const kept = cutText(leaf.getTextContent(), Math.max(0, end - left))
    leaf.spliceText(kept.length, end - kept.length, '', true)
    left -= end - kept.length
  }
}

/** Holds the text at a length. An input method finishes its word first. */
export const registerTextLimit = (editor: LexicalEditor, limit: number, onCut: () => void) =>
  editor.registerNodeTransform(RootNode, () => {
    if (editor.isComposing()) return
    const excess = $projectState().text.length - limit
    if (excess <= 0) return
    $cutBeforeCaret(excess)
    onCut()
  })
