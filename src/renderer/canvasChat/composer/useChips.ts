/*
 * Turns the state of a message into the list of chips before its text. Each entry carries a key, a
 * way to draw it and a way to remove it; drawing happens only when the editor calls draw, so
 * recomputing the list costs no elements. Removing goes back to the message, whose change then
 * yields a new list. All chips share one hover card, and pictures are loaded early so that it can
 * show them at once.
 */
import { computed, onBeforeUnmount, watch } from 'vue'
import type { Ref } from 'vue'
import type { CardSource } from '../../canvasData/chat/types'
import { imageCard } from '../../composer/chips/chipCard'
import { drawChip } from '../../composer/chips/drawChip'
import type { PageChip } from '../../composer/editor/chips'
import { createHoverCard } from '../../ui/hoverCard/createHoverCard'
import type { LearningInputAttachment } from '../workspace/types'
import { resolvePreviewSrc } from './attachments/previewSource'
import { createPreviewWarmer } from './attachments/warmPreviews'
import { lookOfAttachment, lookOfCard, lookOfSkill } from './chipLooks'
import type { SkillChoice } from './menus/groupSkills'

interface Message {
  /**
   * Empty when the message asks for no card.
   */
  cardifyMode(): CardSource | ''
  removeCardify(): void
  attachments: Readonly<Ref<LearningInputAttachment[]>>
  removeAttachment(id: string): void
  skill: Readonly<Ref<SkillChoice | undefined>>
  clearSkill(): void
}

/** What the editor shows before the text: the card kind, then the attachments, then the skill. */
export function useChips(message: Message): Readonly<Ref<PageChip[]>> {
  const { attachments, skill } = message
  const hoverCard = createHoverCard()
  const warmPreviewImage = createPreviewWarmer()

  /** Its picture may have come since the chip was drawn. */
  function pictureOf(id: string): HTMLElement | undefined {
    // Looked up by id at the time of showing: the attachment that the chip was drawn from may be
    // an older object. One removed since gives no picture.
    const current = attachments.value.find((one) => one.id === id)
    const source = current && resolvePreviewSrc(current)
    return source ? imageCard(source, current.name) : undefined
  }

  function chipOfCard(mode: CardSource): PageChip {
    const remove = message.removeCardify
    const draw = () => drawChip({ ...lookOfCard(mode), remove }, hoverCard)
    // The mode is part of the key, so switching from one kind to another counts as a different
    // chip and is drawn anew.
    return { key: `card:${mode}`, draw, remove }
  }

  function chipOfAttachment(attachment: LearningInputAttachment): PageChip {
    const { id, uploadStatus: status } = attachment
    const remove = () => message.removeAttachment(id)
    const card = () => pictureOf(id)
    const draw = () => drawChip({ ...lookOfAttachment(attachment), card, remove }, hoverCard)
    // The status goes along so that the end of an upload redraws the chip, though its key stays
    // the same.
    return { key: id, status, draw, remove }
  }

  function chipOfSkill({ slug, name }: SkillChoice): PageChip {
    const remove = message.clearSkill
    const draw = () => drawChip({ ...lookOfSkill(name), remove }, hoverCard)
    // The prefixes keep a skill and a card apart even if a slug equals a mode.
    return { key: `skill:${slug}`, draw, remove }
  }

  const chips = computed(() => {
    const mode = message.cardifyMode()
    return [
      ...(mode ? [chipOfCard(mode)] : []),
      ...attachments.value.map(chipOfAttachment),
      ...(skill.value ? [chipOfSkill(skill.value)] : []),
    ]
  })

  // Closes the shared card, and by the event asks whoever shows chip tooltips to close theirs.
  function hideCards(): void {
    hoverCard.hide()
    document.dispatchEvent(new Event('qf:hide-chip-tooltip'))
  }
  // The pointer never leaves a chip that goes from under it.
  watch(chips, hideCards)
  // Runs over the whole list at each change; the warmer skips the addresses it has already loaded.
  watch(attachments, (all) => all.forEach((one) => warmPreviewImage(resolvePreviewSrc(one))))
  onBeforeUnmount(hideCards)
  return chips
}
