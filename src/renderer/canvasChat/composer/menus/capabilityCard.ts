/*
 * Builds the card that lists a model's image input and reasoning under its name, each line with a
 * check mark.
 */
import { t } from '../../../i18n'
import type { ModelOption } from '../../../models/modelOptions'
import { element, symbol } from '../../../ui/element'
import './capabilityCard.css'

/** What a model can do beyond text; undefined when that is nothing. */
export function capabilityCard(model: ModelOption): HTMLElement | undefined {
  const { label, supportsImages, supportsReasoning } = model
  const lines = [
    ...(supportsImages ? [t('chat.shell.input.modelHoverImageInput')] : []),
    ...(supportsReasoning ? [t('chat.shell.input.modelHoverReasoning')] : []),
  ]
  // Asks the list rather than the flags, so a further ability needs only its own line above.
  // Callers must be ready for no card.
  if (lines.length === 0) return undefined
  return element(
    'div',
    'capability-card',
    {},
    element('strong', '', {}, label),
    element('small', '', {}, t('chat.shell.input.modelHoverAvailable')),
    ...lines.map((line) => element('span', '', {}, symbol('check'), line)),
  )
}
