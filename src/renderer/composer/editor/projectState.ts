/*
 * Reads the document back into a composer state. Each paragraph is walked in reading order: text
 * and line breaks build up its line, while chips are sorted into the state's lists. This needs
 * Lexical's active state, so it runs inside a read or an update.
 */
import { $getRoot, $isElementNode, $isLineBreakNode, $isTextNode } from 'lexical'
import type { LexicalNode } from 'lexical'
import { emptyState } from '../../handOver/emptyState'
import type { ComposerState } from '../../handOver/types'
import { isSkillMentionChip } from './chips'
import type { ComposerChip } from './chips'
import { PromptChipNode } from './PromptChipNode'

/** Calls the visitor for a node and all that it holds, in reading order. */
export function $visitNodes(node: LexicalNode, visit: (node: LexicalNode) => void): void {
  visit(node)
  // getChildren returns a new array, so a visitor may remove or replace the node it is given, as
  // $syncChips does.
  if ($isElementNode(node)) for (const child of node.getChildren()) $visitNodes(child, visit)
}

/**
 * Page chips leave no trace in the state. If several chips hold a skill for the whole prompt, the
 * last one wins.
 */
function collect(state: ComposerState, chip: ComposerChip): void {
  if (chip.kind === 'page') return
  if (chip.kind === 'attachment') state.attachments.push(chip.data)
  else if (chip.kind === 'inspiration') state.inspirationChips.push(chip.data)
  else if (isSkillMentionChip(chip)) state.mentionSkills.push(chip.data)
  else state.skill = chip.data
}

/** What the document says; a mention reads as the name of its skill. */
export function $projectState(): ComposerState {
  const state = emptyState()
  const lines = $getRoot()
    .getChildren()
    .map((paragraph) => {
      let line = ''
      $visitNodes(paragraph, (node) => {
        if ($isTextNode(node)) line += node.getTextContent()
        else if ($isLineBreakNode(node)) line += '\n'
        else if (node instanceof PromptChipNode) {
          const chip = node.getChip()
          collect(state, chip)
          // Other chips add no characters, so the text limit doesn't count them.
          if (isSkillMentionChip(chip)) line += node.getTextContent()
        }
      })
      return line
    })
  // Paragraphs and line breaks within one both read as a newline.
  return { ...state, text: lines.join('\n') }
}
