import { computed, onBeforeUnmount, watch } from 'vue'
import type { Ref } from 'vue'
import type { CardSource } from '../../canvasData/chat/types'
import { imageCard } from '../../composer/chips/chipCard'
import { createHoverCard } from '../../ui/hoverCard/createHoverCard'
import type { LearningInputAttachment } from '../workspace/types'
import { resolvePreviewSrc } from './attachments/previewSource'
import { createPreviewWarmer } from './attachments/warmPreviews'
import type { Chip } from './editor/arrangeChips'
import { createAttachmentChip, createCardifyChip, createSkillChip } from './editor/chipElements'
import type { SkillChoice } from './menus/groupSkills'

interface Message {
  cardifyMode(): CardSource | ''
  removeCardify(): void
  attachments: Readonly<Ref<LearningInputAttachment[]>>
  removeAttachment(id: string): void
  skill: Readonly<Ref<SkillChoice | undefined>>
  clearSkill(): void
}

/** What the editor shows before the text: the card kind, then the attachments, then the skill. */
export function useChips(message: Message): Readonly<Ref<Chip[]>> {
  const { attachments, skill } = message
  const card = createHoverCard()
  const warmPreviewImage = createPreviewWarmer()

  function drawAttachment(attachment: LearningInputAttachment): HTMLElement {
    const chip = createAttachmentChip(attachment)
    card.openFor(chip, () => {
      // Its picture may have come since the chip was drawn.
      const current = attachments.value.find(({ id }) => id === attachment.id)
      const source = current && resolvePreviewSrc(current)
      return source ? imageCard(source, current.name) : undefined
    })
    return chip
  }

  const chips = computed<Chip[]>(() => {
    const mode = message.cardifyMode()
    const files = attachments.value.map((attachment) => ({
      key: attachment.id,
      status: attachment.uploadStatus,
      draw: () => drawAttachment(attachment),
      remove: () => message.removeAttachment(attachment.id),
    }))
    const { slug, name } = skill.value ?? {}
    return [
      ...(mode
        ? [
            {
              key: `card:${mode}`,
              draw: () => createCardifyChip(mode),
              remove: message.removeCardify,
            },
          ]
        : []),
      ...files,
      ...(slug && name
        ? [{ key: `skill:${slug}`, draw: () => createSkillChip(name), remove: message.clearSkill }]
        : []),
    ]
  })

  function hideCards(): void {
    card.hide()
    document.dispatchEvent(new Event('qf:hide-chip-tooltip'))
  }
  // The pointer never leaves a chip that goes from under it.
  watch(chips, hideCards)
  watch(attachments, (all) => all.forEach((one) => warmPreviewImage(resolvePreviewSrc(one))))
  onBeforeUnmount(hideCards)
  return chips
}
