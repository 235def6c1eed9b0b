import { element, symbol } from '../../ui/element'
import type { HoverCard } from '../../ui/hoverCard/createHoverCard'
import './chips.css'

export interface ChipLook {
  className: string
  kind: string
  icon: HTMLElement
  label: string
  removeLabel: string
  /** Behind the label. */
  status?: HTMLElement
  /** Shown in full by the page's tooltip. */
  tooltip?: string
  /** Opens under the pointer. */
  card?: () => HTMLElement | undefined
  remove(): void
}

/** What stands in a composer and is no text, with a cross that takes it away. */
export function drawChip(look: ChipLook, hoverCard: HoverCard): HTMLElement {
  const { className, kind, icon, label, removeLabel, status, tooltip, card, remove } = look
  const button = element(
    'button',
    'composer-chip__remove',
    { type: 'button', tabindex: '-1', 'data-action': `remove-${kind}`, 'aria-label': removeLabel },
    symbol('close'),
  )
  const chip = element(
    'span',
    `composer-chip ${className}`,
    { 'data-chip-kind': kind, 'data-tooltip': tooltip },
    icon,
    element('span', 'composer-chip__name', {}, label),
    ...(status ? [status] : []),
    button,
  )
  button.addEventListener('click', (event) => {
    event.stopPropagation()
    hoverCard.hide()
    document.dispatchEvent(new Event('qf:hide-chip-tooltip'))
    remove()
  })
  if (card) hoverCard.openFor(chip, card)
  return chip
}
