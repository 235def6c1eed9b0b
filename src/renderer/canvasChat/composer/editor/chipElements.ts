/*
 * Builds the chips that stand as elements within the editable text. Each is a span that can't be
 * edited and holds an icon, a name and a remove button. Its qf-chip or skill-chip class is what
 * isChip and chipsOf recognise it by, so a chip without either would be read as text. No listener
 * is attached here: the button's data-action says what a press asks for, and a click handler
 * further up has to act on it.
 */
import { showHidden } from '../../../../shared/hiddenCharacters'
import type { CardSource } from '../../../canvasData/chat/types'
import { t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import type { LearningInputAttachment } from '../../workspace/types'
import '../../../composer/chips/chips.css'
import './chips.css'

/**
 * A tabindex of -1 keeps the button out of the Tab order, while a pointer can still press it.
 */
const removeControl = (name: string, action: string) =>
  element(
    'button',
    'composer-chip__remove',
    {
      type: 'button',
      tabindex: '-1',
      'data-action': action,
      'aria-label': t('chat.shell.cardify.remove', { name }),
    },
    symbol('close'),
  )

/**
 * An array, so that the caller can spread it: with no status the chip gets no extra child at all.
 */
function statusOf({ uploadStatus, uploadError }: LearningInputAttachment): HTMLElement[] {
  const label = (status: string, text: string, title?: string) => [
    element('span', `qf-chip__status qf-chip__status--${status}`, { title }, text),
  ]
  if (uploadStatus === 'uploading') return label('uploading', t('chat.shell.input.uploading'))
  if (uploadStatus !== 'error') return []
  const reason = uploadError || t('chat.shell.input.uploadFailed')
  return label('error', t('chat.shell.input.uploadFailedShort'), reason)
}

export function createAttachmentChip(attachment: LearningInputAttachment): HTMLElement {
  const { id, type } = attachment
  const name = showHidden(attachment.name)
  const isImage = type === 'image'
  return element(
    'span',
    'composer-chip qf-chip qf-chip--attachment',
    {
      contenteditable: 'false',
      'data-att-id': id,
      // The page's own tooltip shows the whole name; a picture shows itself.
      'data-tooltip': isImage ? undefined : name,
    },
    symbol(isImage ? 'image' : 'draft'),
    element('span', 'composer-chip__name', {}, name),
    ...statusOf(attachment),
    removeControl(name, 'remove-attachment'),
  )
}

export function createCardifyChip(mode: CardSource): HTMLElement {
  // Two texts exist here: a mode other than 'critique' is shown as a question, with the lightbulb
  // to match.
  const label = t(`chat.shell.cardify.${mode === 'critique' ? 'critique' : 'question'}`)
  return element(
    'span',
    'composer-chip qf-chip qf-chip--cardify',
    { contenteditable: 'false', 'data-cardify-mode': mode },
    symbol(mode === 'critique' ? 'rate_review' : 'lightbulb'),
    element('span', 'composer-chip__name', {}, label),
    removeControl(label, 'remove-cardify'),
  )
}

/**
 * Unlike the other two it keeps no id or mode in its dataset, so the action alone tells a listener
 * what to remove.
 */
export const createSkillChip = (name: string): HTMLElement =>
  element(
    'span',
    'composer-chip skill-chip',
    { contenteditable: 'false' },
    symbol('bolt'),
    element('span', 'composer-chip__name', {}, name),
    removeControl(name, 'remove-skill'),
  )
