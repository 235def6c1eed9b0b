/**
 * Turns five signs of markup into entities and back; a sign added to this table must also enter
 * both patterns.
 */
const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}
const SIGNS = Object.fromEntries(Object.entries(ENTITIES).map(([sign, entity]) => [entity, sign]))

/** For contents of elements and for values of attributes. */
export const escapeHtmlEntities = (text: string): string =>
  text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!)

/**
 * One pass, so `&amp;lt;` ends as `&lt;` and is not reverted twice.
 */
export const revertHtmlEntities = (text: string): string =>
  text.replace(/&(?:amp|lt|gt|quot|#39);/g, (entity) => SIGNS[entity]!)
