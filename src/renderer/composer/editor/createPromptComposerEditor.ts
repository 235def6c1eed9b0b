import { createEmptyHistoryState, registerHistory } from '@lexical/history'
import { registerPlainText } from '@lexical/plain-text'
import {
  createEditor,
  HISTORY_MERGE_TAG,
  HISTORY_PUSH_TAG,
  mergeRegister,
  PASTE_TAG,
  SKIP_DOM_SELECTION_TAG,
} from 'lexical'
import { emptyState } from '../../handOver/emptyState'
import type { ComposerState } from '../../handOver/types'
import { isSelectionIn } from '../../ui/isSelectionIn'
import { $insertAtCaret, $insertTextAtCaret, $placeCaret } from './caret'
import { leadingChips } from './chips'
import type { ComposerChip, PageChip } from './chips'
import { registerPageChips } from './pageChips'
import { PromptChipNode, renderersByEditor } from './PromptChipNode'
import type { RenderChip } from './PromptChipNode'
import { $projectState } from './projectState'
import { $syncChips } from './syncChips'
import { registerTextLimit } from './textLimit'
import { $writeDocument, withoutPlaceholders } from './writeDocument'

/** Edits closer together than this are undone together. */
const UNDO_MERGE_MS = 1000

/** Marks what the page changes by itself. */
const EXTERNAL_STATE_TAG = 'corvale-composer-external'

export interface ComposerEditorOptions {
  maxLength: number
  renderChip: RenderChip
  /** The user changed text or chips. */
  onChange(state: ComposerState): void
  /** The text was longer than it may be, and was cut. */
  onCut(): void
  onError(error: Error): void
}

/** Edits plain text and chips in an element. Each operation has taken effect when it returns. */
export function createPromptComposerEditor(host: HTMLElement, options: ComposerEditorOptions) {
  const editor = createEditor({
    namespace: 'corvale-composer',
    nodes: [PromptChipNode],
    theme: { paragraph: 'app-prompt-input__paragraph' },
    onError: options.onError,
  })
  const history = createEmptyHistoryState()

  const getState = () => editor.read('pending', $projectState)
  const hasFocus = () => host.contains(document.activeElement)

  /** Leaves the page's focus where it is. */
  function change(step: () => void, ...tags: string[]): void {
    const tag = hasFocus() ? tags : [...tags, SKIP_DOM_SELECTION_TAG]
    editor.update(step, { discrete: true, tag })
  }

  /** The caret is where it was last; after a reset, at the end. */
  function focus(): void {
    editor.focus()
    // Else the next change, made without the focus, would leave it where it was.
    editor.update(() => {}, { discrete: true })
  }

  /** An input method loses its word when the text around it changes. */
  function afterComposition(step: () => void): void {
    if (!editor.isComposing()) return step()
    host.addEventListener('compositionend', () => setTimeout(step), { once: true })
  }

  /** Can't be undone, nor can anything before it. */
  function reset(state: ComposerState): void {
    change(() => {
      $writeDocument(state)
      pageChips.$show()
    }, EXTERNAL_STATE_TAG)
    const current = { editor, editorState: editor.getEditorState() }
    Object.assign(history, { undoStack: [], redoStack: [], current })
  }

  renderersByEditor.set(editor, options.renderChip)
  const pageChips = registerPageChips(editor, (step) =>
    change(step, EXTERNAL_STATE_TAG, HISTORY_MERGE_TAG),
  )
  const unregister = mergeRegister(
    pageChips.unregister,
    registerPlainText(editor),
    registerHistory(editor, history, UNDO_MERGE_MS),
    registerTextLimit(editor, options.maxLength, options.onCut),
  )
  editor.setRootElement(host)
  reset(emptyState())
  // Nothing before this was the user's doing.
  const stopListening = editor.registerUpdateListener(({ tags, dirtyElements, dirtyLeaves }) => {
    const isChanged = dirtyElements.size > 0 || dirtyLeaves.size > 0
    if (isChanged && !tags.has(EXTERNAL_STATE_TAG)) options.onChange(getState())
  })

  // Whoever presses a chip goes on writing.
  const takeCaret = () => void (editor.isEditable() && !isSelectionIn(host) && focus())
  host.addEventListener('click', takeCaret)

  return {
    getState,
    reset,
    setEditable: (isEditable: boolean) => editor.setEditable(isEditable),
    insertChips: (chips: ComposerChip[]) =>
      afterComposition(() =>
        change(
          () => $insertAtCaret(chips.map((chip) => new PromptChipNode(chip))),
          HISTORY_PUSH_TAG,
        ),
      ),
    /** Changes what was chosen or attached, and leaves text and caret alone. */
    syncChips: (part: Partial<ComposerState>) =>
      afterComposition(() =>
        change(() => $syncChips(leadingChips({ ...$projectState(), ...part })), HISTORY_PUSH_TAG),
      ),
    /** What the page puts before the text, in this order. */
    setPageChips: (chips: readonly PageChip[]) => afterComposition(() => pageChips.setChips(chips)),
    insertText: (text: string) =>
      change(() => $insertTextAtCaret(withoutPlaceholders(text)), PASTE_TAG),
    focus,
    /** The offset counts text alone, neither chips nor line breaks. */
    setCaret(offset: number): void {
      editor.update(() => $placeCaret(offset), { discrete: true })
      focus()
    },
    destroy(): void {
      host.removeEventListener('click', takeCaret)
      stopListening()
      unregister()
      editor.setRootElement(null)
    },
  }
}

export type PromptComposerEditor = ReturnType<typeof createPromptComposerEditor>
