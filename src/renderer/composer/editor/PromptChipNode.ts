/*
 * Defines the Lexical node that holds a chip within the text, and how it is copied, saved, read as
 * text and drawn. Drawing looks up the editor's function in renderersByEditor, so that entry must
 * be set before the first chip is drawn; without it a text chip becomes an empty span. Page chips
 * draw themselves and need no entry.
 */
import { $getNodeByKey, DecoratorNode, HISTORY_PUSH_TAG } from 'lexical'
import type { EditorConfig, LexicalEditor, NodeKey, SerializedLexicalNode } from 'lexical'
import type { ComposerChip, TextChip } from './chips'

/** Draws a chip; the second argument takes it out of the text. */
export type RenderChip = (chip: TextChip, remove: () => void) => HTMLElement

/** How each editor draws its chips. */
export const renderersByEditor = new WeakMap<LexicalEditor, RenderChip>()

type SerializedChip = SerializedLexicalNode & { chip: ComposerChip }

function textOf({ kind, data }: ComposerChip): string {
  if (kind === 'page') return ''
  if (kind === 'attachment') return data.filePath || data.name
  return kind === 'inspiration' ? data.title : data.name
}

/** A chip stands in the text like one character that the caret steps over. */
export class PromptChipNode extends DecoratorNode<null> {
  __chip: ComposerChip

  constructor(chip: ComposerChip, key?: NodeKey) {
    super(key)
    this.__chip = chip
  }

  static override getType(): string {
    return 'prompt-chip'
  }

  /**
   * Lexical copies a node before changing it. The key goes along, so that the copy counts as the
   * same node, and both share one chip object.
   */
  static override clone(node: PromptChipNode): PromptChipNode {
    return new PromptChipNode(node.__chip, node.__key)
  }

  static override importJSON({ chip }: SerializedChip): PromptChipNode {
    return new PromptChipNode(chip)
  }

  override exportJSON(): SerializedChip {
    return { ...super.exportJSON(), chip: this.getChip() }
  }

  override isKeyboardSelectable(): boolean {
    return false
  }

  override getTextContent(): string {
    return textOf(this.getChip())
  }

  /**
   * A node kept from an earlier state may be outdated, so the chip is read from its latest
   * version.
   */
  getChip(): ComposerChip {
    return this.getLatest().__chip
  }

  override createDOM(_config: EditorConfig, editor: LexicalEditor): HTMLElement {
    const render = renderersByEditor.get(editor)
    // The node is looked up by key at the time of the click, and nothing happens if it is already
    // gone. The removal is committed at once, as an undo step of its own.
    const remove = () =>
      editor.update(() => $getNodeByKey(this.__key)?.remove(), {
        discrete: true,
        tag: HISTORY_PUSH_TAG,
      })
    const chip = this.__chip
    const drawn = chip.kind === 'page' ? chip.data.draw() : render?.(chip, remove)
    const element = drawn ?? document.createElement('span')
    element.contentEditable = 'false'
    element.dataset.composerChip = chip.kind
    return element
  }

  /**
   * True makes Lexical call createDOM again. Chips are compared by identity, so one altered in
   * place would not be redrawn.
   */
  override updateDOM(previous: this): boolean {
    return previous.__chip !== this.__chip
  }
}
