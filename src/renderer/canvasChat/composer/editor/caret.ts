import { isSelectionIn } from '../../../ui/isSelectionIn'
import { chipsOf } from './arrangeChips'
import { isChip } from './editorText'

/** Behind everything; with no text that is right behind the chips. */
export function placeCaretAtEnd(editor: HTMLElement, mayFocus: boolean): void {
  if (document.activeElement !== editor) {
    if (!mayFocus) return
    editor.focus()
  }
  if (!editor.lastChild || isChip(editor.lastChild)) editor.append('')
  const last = editor.lastChild!
  const selection = getSelection()
  if (last instanceof Text) selection?.collapse(last, last.data.length)
  else selection?.collapse(editor, editor.childNodes.length)
}

export const isCaretIn = (editor: HTMLElement): boolean =>
  isSelectionIn(editor) && getSelection()!.isCollapsed

/** Text begins behind the chips: before or among them the caret would write into their midst. */
export function keepCaretBehindChips(editor: HTMLElement): void {
  const last = chipsOf(editor).at(-1)
  if (!last || !isCaretIn(editor)) return
  const { anchorNode, anchorOffset } = getSelection()!
  const text = document.createRange()
  text.selectNodeContents(editor)
  text.setStartAfter(last)
  if (text.comparePoint(anchorNode!, anchorOffset) >= 0) return
  // The browser draws no caret between an element that can't be edited and nothing.
  if (!(last.nextSibling instanceof Text)) last.after('')
  getSelection()!.collapse(last.nextSibling, 0)
}
