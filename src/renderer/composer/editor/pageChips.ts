import {
  $getRoot,
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_LOW,
  HISTORIC_TAG,
  mergeRegister,
  RootNode,
  SELECTION_CHANGE_COMMAND,
} from 'lexical'
import type { LexicalEditor, LexicalNode, ParagraphNode } from 'lexical'
import type { PageChip } from './chips'
import { PromptChipNode } from './PromptChipNode'

const isPageChip = (node: LexicalNode): node is PromptChipNode =>
  node instanceof PromptChipNode && node.getChip().kind === 'page'

/** They never leave the first line. */
const $firstLine = () => $getRoot().getFirstChild() as ParagraphNode | null
const $pageChipNodes = () => $firstLine()?.getChildren().filter(isPageChip) ?? []

/** Text begins behind the chips: among them the caret would write into their midst. */
function $keepCaretBehind(count: number): void {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || !selection.isCollapsed()) return
  const line = $firstLine()
  const { key, offset } = selection.anchor
  if (key === line?.getKey() && offset < count) line.select(count, count)
}

function $putInFront(nodes: PromptChipNode[]): void {
  const line = $firstLine()
  nodes.forEach((node, index) => {
    const present = line?.getChildAtIndex(index)
    if (!present) line?.append(node)
    else if (!present.is(node)) present.insertBefore(node)
  })
  $keepCaretBehind(nodes.length)
}

/** One that says the same stays, so that nothing flickers under the pointer. */
function $showPageChips(chips: readonly PageChip[]): void {
  const old = $pageChipNodes()
  const wanted = chips.map((chip) => {
    const same = old.find((node) => {
      const { id, data } = node.getChip()
      return id === chip.key && (data as PageChip).status === chip.status
    })
    return same ?? new PromptChipNode({ kind: 'page', id: chip.key, data: chip })
  })
  for (const node of old) if (!wanted.includes(node)) node.remove()
  $putInFront(wanted)
}

/**
 * Keeps chips before the text that the page itself puts there. The user can take them away, which
 * the page hears at once, but bring none back.
 */
export function registerPageChips(editor: LexicalEditor, change: (step: () => void) => void) {
  let chips: readonly PageChip[] = []
  const $show = () => $showPageChips(chips)

  const unregister = mergeRegister(
    editor.registerNodeTransform(RootNode, () => {
      if (!editor.isComposing()) $putInFront($pageChipNodes())
    }),
    editor.registerCommand(
      SELECTION_CHANGE_COMMAND,
      () => {
        $keepCaretBehind($pageChipNodes().length)
        return false
      },
      COMMAND_PRIORITY_LOW,
    ),
    editor.registerUpdateListener(({ editorState, tags }) => {
      if (tags.has(HISTORIC_TAG)) return change($show)
      const left = editorState.read(() => $pageChipNodes().map((node) => node.getChip().id))
      const lost = chips.filter(({ key }) => !left.includes(key))
      if (lost.length === 0) return
      chips = chips.filter((chip) => !lost.includes(chip))
      for (const { remove } of lost) remove()
    }),
  )

  return {
    unregister,
    $show,
    setChips(given: readonly PageChip[]): void {
      chips = given
      change($show)
    },
  }
}
