import { nextTick, onMounted, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import { arrangeChips, chipsOf } from './arrangeChips'
import type { ChipModel } from './arrangeChips'
import { isCaretIn, placeCaretAtEnd } from './caret'
import { clearEmptyMarkup, readEditorText, writeEditorText } from './editorText'

interface EditorHost {
  chips(): ChipModel
  isDisabled(): boolean
  isStreaming(): boolean
  removeAttachment(id: string): void
  removeCardify(): void
  clearSkill(): void
  send(): void
  addFiles(files: File[]): void
}

const escapeHtml = (text: string) => {
  const holder = document.createElement('div')
  holder.textContent = text
  return holder.innerHTML
}

/** The composer's text, typed straight into the page, with chips before it. */
export function useLearningEditor(editor: Readonly<Ref<HTMLElement | null>>, host: EditorHost) {
  const text = ref('')
  const hasError = ref(false)

  const readText = () => (editor.value ? readEditorText(editor.value) : '')
  const refreshEditorState = () => void (text.value = readText())
  const placeCursorAfterChips = ({ focus = true } = {}) =>
    void (editor.value && placeCaretAtEnd(editor.value, focus))

  function setEditorText(value: string): void {
    if (editor.value) writeEditorText(editor.value, value)
    refreshEditorState()
  }

  function drawChips(): void {
    if (!editor.value) return
    arrangeChips(editor.value, host.chips())
    refreshEditorState()
  }
  onMounted(drawChips)
  watch(host.chips, drawChips, { deep: true, flush: 'post' })

  /** The user can delete chips like text, and bring back one whose file is gone. */
  function readChips(): void {
    const chips = chipsOf(editor.value!)
    const { attachments, cardifyMode, skillName } = host.chips()
    const shown = new Set(chips.map(({ dataset }) => dataset.attId))
    for (const { id } of attachments) if (!shown.has(id)) host.removeAttachment(id)
    if (cardifyMode && !chips.some(({ dataset }) => dataset.cardifyMode)) host.removeCardify()
    if (skillName && !chips.some((chip) => chip.matches('.skill-chip'))) host.clearSkill()
    const known = new Set(attachments.map(({ id }) => id))
    for (const chip of chips) {
      const { attId } = chip.dataset
      if (attId && !known.has(attId)) chip.remove()
    }
  }

  function onInput(): void {
    clearEmptyMarkup(editor.value!)
    readChips()
    refreshEditorState()
    hasError.value = false
  }

  function removeChip({ dataset }: HTMLElement): void {
    if (dataset.attId) host.removeAttachment(dataset.attId)
    else if (dataset.cardifyMode) host.removeCardify()
    else host.clearSkill()
  }

  function onClick(event: MouseEvent): void {
    const control = (event.target as Element).closest('[data-action]')
    const chip = control?.closest<HTMLElement>('.qf-chip, .skill-chip')
    if (!chip || host.isDisabled()) return
    event.preventDefault()
    event.stopPropagation()
    removeChip(chip)
    void nextTick(() => placeCursorAfterChips())
  }

  function onBackspace(event: KeyboardEvent): void {
    const last = chipsOf(editor.value!).at(-1)
    if (!last || readText() || !isCaretIn(editor.value!)) return
    event.preventDefault()
    removeChip(last)
    void nextTick(() => placeCursorAfterChips({ focus: false }))
  }

  function onKeydown(event: KeyboardEvent): void {
    // Ends the input method's own choice.
    if (event.isComposing || event.keyCode === 229) return
    if (event.key === 'Backspace') return onBackspace(event)
    if (event.key !== 'Enter' || event.shiftKey) return
    event.preventDefault()
    if (host.isStreaming()) showToast(t('chat.shell.input.replying'), 'warning')
    else host.send()
  }

  function onPaste(event: ClipboardEvent): void {
    event.preventDefault()
    const files = [...(event.clipboardData?.files ?? [])]
    if (files.length > 0) return host.addFiles(files)
    const pasted = event.clipboardData?.getData('text/plain') ?? ''
    // One step for the user to undo, and quick for thousands of lines.
    const html = escapeHtml(pasted).replace(/\r\n?|\n/g, '<br>')
    document.execCommand('insertHTML', false, html)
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
