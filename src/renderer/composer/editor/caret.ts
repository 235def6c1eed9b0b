/*
 * Finds the place in the document where nodes, text or the caret go. Lexical's active state is
 * read and changed here, so calls belong inside an editor update.
 */
import { $getRoot, $getSelection, $insertNodes, $isRangeSelection, $isTextNode } from 'lexical'
import type { LexicalNode, RangeSelection, TextNode } from 'lexical'
import { $visitNodes } from './projectState'

/** The user's selection, or else the end of the text. */
function $currentSelection(): RangeSelection {
  const selection = $getSelection()
  return $isRangeSelection(selection) ? selection : $getRoot().selectEnd()
}

/** Behind a selection, which stays. */
export function $insertAtCaret(nodes: LexicalNode[]): void {
  const selection = $currentSelection()
  const [start, end] = selection.isBackward()
    ? [selection.focus, selection.anchor]
    : [selection.anchor, selection.focus]
  // Collapses the selection onto its end, as $insertNodes would otherwise replace what is
  // selected.
  start.set(end.key, end.offset, end.type)
  $insertNodes(nodes)
}

/** In place of a selection. */
export const $insertTextAtCaret = (text: string) => $currentSelection().insertRawText(text)

/**
 * Negative offsets and NaN become 0, and fractions are rounded down. With texts "ab" and "cd",
 * offset 2 stays at the end of "ab", 3 stands behind "c", and 9 falls through to the end.
 */
export function $placeCaret(offset: number): void {
  const nodes: TextNode[] = []
  $visitNodes($getRoot(), (node) => {
    if ($isTextNode(node)) nodes.push(node)
  })
  let left = Math.max(0, Math.floor(offset) || 0)
  for (const node of nodes) {
    const size = node.getTextContentSize()
    if (left <= size) return void node.select(left, left)
    left -= size
  }
  $getRoot().selectEnd()
}
