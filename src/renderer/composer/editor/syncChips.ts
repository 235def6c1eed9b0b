import { $getRoot } from 'lexical'
import { $insertAtCaret } from './caret'
import { isSkillMentionChip } from './chips'
import type { ComposerChip } from './chips'
import { PromptChipNode } from './PromptChipNode'
import { $visitNodes } from './projectState'

/** Leaves these chips in the document, besides mentions: each stays in its place, new ones come to the caret. */
export function $syncChips(chips: ComposerChip[]): void {
  const missing = new Map(chips.map((chip) => [chip.id, chip]))
  $visitNodes($getRoot(), (node) => {
    if (!(node instanceof PromptChipNode) || isSkillMentionChip(node.getChip())) return
    const present = node.getChip()
    const wanted = missing.get(present.id)
    missing.delete(present.id)
    if (!wanted) node.remove()
    else if (wanted.data !== present.data) node.replace(new PromptChipNode(wanted))
  })
  if (missing.size > 0)
    $insertAtCaret([...missing.values()].map((chip) => new PromptChipNode(chip)))
}
