/*
 * Builds the inspiration card as an HTML string: each tip becomes an item, and a translated notice
 * takes their place when there are none.
 */
import { escapeHtml } from '../../classic/text/html'
import { t } from '../../i18n'

const toItem = (tip: string) => {
  // Escaping must come before the bold step: the other way round, the strong tags would be escaped
  // as well. "**a** <b>" becomes "<strong>a</strong> &lt;b&gt;".
  const text = escapeHtml(tip).replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
  return (
    '<div class="insp-detail__inspire-item"><span class="insp-detail__inspire-bullet"></span>' +
    `<span class="insp-detail__inspire-text">${text}</span></div>`
  )
}

/** Markup of the card that shows an inspiration's tips. */
export function buildInspirationPopoverHtml(_title: string, tips: string[]): string {
  // An empty list joins to an empty string, which lets the notice through.
  const content =
    tips.map(toItem).join('') ||
    `<div class="insp-detail__inspire-empty">${t('chat.message.inspirationEmpty')}</div>`
  return (
    '<div class="insp-detail insp-detail--auto"><div class="insp-detail__scroll">' +
    '<div class="insp-detail__section-header"><div class="insp-detail__section-title-wrap">' +
    '<span class="insp-detail__indicator"></span>' +
    `<span class="insp-detail__section-title">${t('canvas.inspiration.ideas')}</span></div></div>` +
    `<div class="insp-detail__inspire-card">${content}</div></div>` +
    '<div class="insp-detail__gradient" aria-hidden="true"></div></div>'
  )
}
