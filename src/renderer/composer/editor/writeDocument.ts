import { $createParagraphNode, $createTextNode, $getRoot } from 'lexical'
import type { ComposerState } from '../../handOver/types'
import { leadingChips, mentionChip } from './chips'
import { splitAtMentions } from './mentions'
import { PromptChipNode } from './PromptChipNode'

/** Marks that stand for objects elsewhere, and white space that nobody sees. */
const PLACEHOLDERS = /[\uE100-\uE11D\uFFFC\u200B]/g

export const withoutPlaceholders = (text: string) => text.replace(PLACEHOLDERS, '')

/** Puts a state in place of the document: chips first, then the text with its mentions. */
export function $writeDocument(state: ComposerState): void {
  const [first = '', ...others] = withoutPlaceholders(state.text).split(/\r?\n/)
  const opening = $createParagraphNode().append(
    ...leadingChips(state).map((chip) => new PromptChipNode(chip)),
    ...splitAtMentions(first, state.mentionSkills).map((piece) =>
      typeof piece === 'string' ? $createTextNode(piece) : new PromptChipNode(mentionChip(piece)),
    ),
  )
  const paragraphs = others.map((line) =>
    line ? $createParagraphNode().append($createTextNode(line)) : $createParagraphNode(),
  )
  $getRoot()
    .clear()
    .append(opening, ...paragraphs)
  $getRoot().selectEnd()
}
