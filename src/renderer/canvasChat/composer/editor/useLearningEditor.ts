/*
 * Runs an editable element as the message input and keeps a ref in step with its text. The element
 * itself holds the text, while the host holds the list of chips. Changes of that list are drawn
 * into the element after Vue's update; edits by the user go the other way, so each input event
 * tidies the markup, reports missing chips to the host and reads the text again. The component has
 * to bind the returned handlers for any of this to happen.
 */
import { useEventListener } from '@vueuse/core'
import { nextTick, onMounted, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { escapeHtml } from '../../../classic/text/html'
import { usePaste } from '../../../composer/bar/usePaste'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import { isSelectionIn } from '../../../ui/isSelectionIn'
import { readEntries } from '../attachments/readEntries'
import { arrangeChips, chipAt, chipsOf } from './arrangeChips'
import type { Chip } from './arrangeChips'
import { isCaretIn, keepCaretBehindChips, placeCaretAtEnd } from './caret'
import { clearEmptyMarkup, readEditorText, writeEditorText } from './editorText'

interface EditorHost {
  chips: Readonly<Ref<Chip[]>>
  isDisabled(): boolean
  isStreaming(): boolean
  send(): void
  addFiles(files: File[]): void
}

/** The composer's text, typed straight into the page, with chips before it. */
export function useLearningEditor(editor: Readonly<Ref<HTMLElement | null>>, host: EditorHost) {
  const text = ref('')
  const hasError = ref(false)

  const readText = () => (editor.value ? readEditorText(editor.value) : '')
  // Vue doesn't see changes within the element, so whatever alters its content must end with this
  // call.
  const refreshEditorState = () => void (text.value = readText())
  const placeCursorAfterChips = ({ focus = true } = {}) =>
    void (editor.value && placeCaretAtEnd(editor.value, focus))
  const settleCaret = () => void (editor.value && keepCaretBehindChips(editor.value))
  // The browser reports caret moves on the document, not on the element. settleCaret itself moves
  // the selection, which is harmless: once the caret is behind the chips, it does nothing.
  useEventListener(document, 'selectionchange', settleCaret)

  function setEditorText(value: string): void {
    if (editor.value) writeEditorText(editor.value, value)
    // Read back rather than copied from the argument, so the ref holds what reading gives: "a\n"
    // is kept as "a".
    refreshEditorState()
  }

  function drawChips(): void {
    if (!editor.value) return
    arrangeChips(editor.value, host.chips.value)
    settleCaret()
    refreshEditorState()
  }
  // The watcher below doesn't run at the start, and before mounting there is no element to draw
  // into.
  onMounted(drawChips)
  watch(host.chips, drawChips, { flush: 'post' })

  /** The user can delete chips like text, and bring back one that the message no longer has. */
  function readChips(): void {
    const chips = host.chips.value
    const drawn = chipsOf(editor.value!)
    const keys = drawn.map(({ dataset }) => dataset.key)
    // Say the message has chips a and b, and the page shows b and c: a is removed from the message
    // here, and the element of c from the page below.
    for (const { key, remove } of chips) if (!keys.includes(key)) remove()
    for (const chip of drawn) if (!chipAt(chips, chip)) chip.remove()
  }

  function onInput(): void {
    // Tidying comes first, so that the text read at the end is that of the cleaned element.
    clearEmptyMarkup(editor.value!)
    readChips()
    refreshEditorState()
    hasError.value = false
  }

  function removeChip(drawn: HTMLElement, mayFocus: boolean): void {
    // This changes only the message; the element goes when the watcher redraws. The caret
    // therefore waits for the next tick, or it would be placed among nodes about to change.
    chipAt(host.chips.value, drawn)?.remove()
    void nextTick(() => placeCursorAfterChips({ focus: mayFocus }))
  }

  function onClick(event: MouseEvent): void {
    if (host.isDisabled()) return
    // The press may land on the icon within the button, so the search goes upwards. A control
    // outside a chip counts as no chip.
    const control = (event.target as Element).closest('[data-action]')
    const chip = control?.closest<HTMLElement>('.qf-chip, .skill-chip')
    // Whoever presses a chip goes on writing.
    if (!chip) return void (isSelectionIn(editor.value!) || placeCursorAfterChips())
    // Keeps handlers further up from acting on the same press.
    event.preventDefault()
    event.stopPropagation()
    removeChip(chip, true)
  }

  function onBackspace(event: KeyboardEvent): void {
    const last = chipsOf(editor.value!).at(-1)
    // With text, or with a selection, deletion is left to the browser, and readChips notices
    // afterwards if a chip went with it.
    if (!last || readText() || !isCaretIn(editor.value!)) return
    event.preventDefault()
    removeChip(last, false)
  }

  function onKeydown(event: KeyboardEvent): void {
    if (host.isDisabled()) return
    // The key may come before the news of where the last one has put the caret.
    settleCaret()
    // Ends the input method's own choice.
    if (event.isComposing || event.keyCode === 229) return
    if (event.key === 'Backspace') return onBackspace(event)
    // Shift+Enter is left to the browser as a line break.
    if (event.key !== 'Enter' || event.shiftKey) return
    event.preventDefault()
    // The default is already prevented, so Enter during a reply neither sends nor adds a line, and
    // the text stays.
    if (host.isStreaming()) showToast(t('chat.shell.input.replying'), 'warning')
    else host.send()
  }

  /** One step for the user to undo, and quick for thousands of lines. */
  function insertText(pasted: string): void {
    // Escaping must come first, or the br tags would be escaped as well. "\r\n" is matched as a
    // pair, so "a\r\nb" gets one break, not two.
    const html = escapeHtml(pasted).replace(/\r\n?|\n/g, '<br>')
    // This fires an input event, through which onInput picks up the new text.
    document.execCommand('insertHTML', false, html)
  }
  const takePaste = usePaste({
    // Whose content is uploaded too.
    isLocalTask: () => false,
    insertText,
    onFiles: host.addFiles,
    onClipboardFiles: (entries) => host.addFiles(readEntries(entries)),
  })
  function onPaste(event: ClipboardEvent): void {
    // Prevented in either case: a disabled editor takes nothing, and an enabled one gets no
    // foreign markup from the browser's own paste.
    event.preventDefault()
    // Nor does the board take it.
    if (host.isDisabled()) event.stopPropagation()
    else takePaste(event)
  }

  return {
    text,
    hasError,
    getEditorText: readText,
    setEditorText,
    placeCursorAfterChips,
    handlers: { input: onInput, click: onClick, keydown: onKeydown, paste: onPaste },
  }
}
