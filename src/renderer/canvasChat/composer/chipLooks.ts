/*
 * Describes how an attachment, a card kind or a skill looks as a chip, as plain data for drawChip.
 * The functions know nothing of removal: Look leaves out the remove function, and useChips adds it
 * when it draws. One label serves both as the text of the chip and within the name of its remove
 * button, so the two can't drift apart.
 */
import { showHidden } from '../../../shared/hiddenCharacters'
import type { CardSource } from '../../canvasData/chat/types'
import type { ChipLook } from '../../composer/chips/drawChip'
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'
import type { LearningInputAttachment } from '../workspace/types'
import './chips.css'

type Look = Omit<ChipLook, 'remove'>

const removeLabelOf = (name: string) => t('chat.shell.cardify.remove', { name })

/**
 * Gives undefined for any state but uploading and error, so a finished upload shows no status.
 */
function statusOf({ uploadStatus, uploadError }: LearningInputAttachment): HTMLElement | undefined {
  const label = (status: string, text: string, title?: string) =>
    element('span', `qf-chip__status qf-chip__status--${status}`, { title }, text)
  if (uploadStatus === 'uploading') return label('uploading', t('chat.shell.input.uploading'))
  if (uploadStatus !== 'error') return undefined
  // An empty error text falls back to the general one too, which ?? would let through. The reason
  // goes into the title, while the chip itself has room for the short text.
  const reason = uploadError || t('chat.shell.input.uploadFailed')
  return label('error', t('chat.shell.input.uploadFailedShort'), reason)
}

export function lookOfAttachment(attachment: LearningInputAttachment): Look {
  const isImage = attachment.type === 'image'
  const label = showHidden(attachment.name)
  return {
    className: 'qf-chip qf-chip--attachment',
    kind: 'attachment',
    icon: symbol(isImage ? 'image' : 'draft'),
    label,
    removeLabel: removeLabelOf(label),
    status: statusOf(attachment),
    // A picture shows itself.
    tooltip: isImage ? undefined : label,
  }
}

export function lookOfCard(mode: CardSource): Look {
  const label = t(`chat.shell.cardify.${mode}`)
  return {
    className: 'qf-chip qf-chip--cardify',
    kind: 'cardify',
    icon: symbol(mode === 'critique' ? 'rate_review' : 'lightbulb'),
    label,
    removeLabel: removeLabelOf(label),
  }
}

export const lookOfSkill = (name: string): Look => ({
  className: 'skill-chip',
  kind: 'skill',
  icon: symbol('bolt'),
  label: name,
  removeLabel: removeLabelOf(name),
})
