import type { CardSource } from '../../../canvasData/chat/types'
import type { LearningInputAttachment } from '../../workspace/types'
import { createAttachmentChip, createCardifyChip, createSkillChip } from './chipElements'

export interface ChipModel {
  cardifyMode: CardSource | ''
  attachments: LearningInputAttachment[]
  /** Display name; empty without one. */
  skillName: string
}

/** A chip that says the same already stays, so that nothing flickers under the pointer. */
function reuse(
  old: HTMLElement[],
  isSame: (chip: HTMLElement) => boolean,
  make: () => HTMLElement,
) {
  return old.find(isSame) ?? make()
}

export const chipsOf = (editor: HTMLElement): HTMLElement[] => [
  ...editor.querySelectorAll<HTMLElement>('.qf-chip, .skill-chip'),
]

/** Card kind, attachments and skill stand before the text, in this order. */
export function arrangeChips(
  editor: HTMLElement,
  { cardifyMode, attachments, skillName }: ChipModel,
): void {
  const old = chipsOf(editor)
  const wanted = [
    ...(cardifyMode
      ? [
          reuse(
            old,
            ({ dataset }) => dataset.cardifyMode === cardifyMode,
            () => createCardifyChip(cardifyMode),
          ),
        ]
      : []),
    ...attachments.map((attachment) =>
      reuse(
        old,
        ({ dataset }) =>
          dataset.attId === attachment.id && dataset.lastStatus === attachment.uploadStatus,
        () => createAttachmentChip(attachment),
      ),
    ),
    ...(skillName
      ? [
          reuse(
            old,
            (chip) => chip.matches('.skill-chip') && chip.textContent!.includes(skillName),
            () => createSkillChip(skillName),
          ),
        ]
      : []),
  ]
  for (const chip of old) if (!wanted.includes(chip)) chip.remove()
  // Moving a node that stands right would take the caret out of it.
  wanted.forEach((chip, index) => {
    if (editor.childNodes[index] !== chip)
      editor.insertBefore(chip, editor.childNodes[index] ?? null)
  })
}
