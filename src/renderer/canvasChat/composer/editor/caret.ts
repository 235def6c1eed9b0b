import { isChip } from './editorText'

/** Behind everything; with no text that is right behind the chips. */
export function placeCaretAtEnd(editor: HTMLElement, mayFocus = true): void {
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

export function isCaretIn(editor: HTMLElement): boolean {
  const selection = getSelection()
  return Boolean(
    selection?.isCollapsed && selection.anchorNode && editor.contains(selection.anchorNode),
  )
}
