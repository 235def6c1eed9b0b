/*
 * Builds what a chip's hover card shows: parsed markup for an inspiration, or a plain picture that
 * can't be dragged out of the card.
 */
import type { InspirationItem } from '../../conversation/chatTurn'
import { buildInspirationPopoverHtml } from '../../conversation/prompts/inspirationCard'
import { element } from '../../ui/element'

export function inspirationCard({ title, inspire_list }: InspirationItem): HTMLElement {
  const card = element('div', 'hover-card__tips', {})
  card.innerHTML = buildInspirationPopoverHtml(title, inspire_list)
  return card
}

export const imageCard = (source: string, name = '') =>
  element('img', 'hover-card__image', { src: source, alt: name, draggable: 'false' })
