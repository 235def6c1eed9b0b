/*
 * Builds a clean plan from parsed JSON of unknown shape. Each level picks its fields, trims texts
 * and returns null when something essential is missing, and `sanitizeList` drops these nulls. A
 * bad card thus costs only itself, while a module falls when it has no card or picture left.
 * Fields that aren't picked don't reach the result.
 */
import { MODULE_ORDER, VALID_EDGE_TYPES } from './canvasPlan'
import type { CanvasPlan, PlanCard, PlanEdge, PlanImage, PlanModule } from './canvasPlan'

/** The title of a canvas whose plan names none, whatever the language. */
const FALLBACK_FILE_NAME = '前期调研画布'

type Fields = Record<string, unknown>

const fieldsOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null ? (value as Fields) : {}
const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/**
 * Anything but an array counts as an empty list. Entries such as `null` or `3` become empty
 * fields, which the sanitizers then refuse.
 */
function sanitizeList<Item>(list: unknown, sanitize: (fields: Fields) => Item | null): Item[] {
  const items: unknown[] = Array.isArray(list) ? list : []
  return items.flatMap((item) => sanitize(fieldsOf(item)) ?? [])
}

/**
 * Only texts count: a numeric id becomes empty and the card is dropped. An empty heading is
 * allowed.
 */
function sanitizeCard(card: Fields): PlanCard | null {
  const [id, heading, body] = [card.id, card.heading, card.body].map(textOf)
  return id && body ? { id, heading: heading!, body } : null
}

/**
 * A picture without a complete note is left out, note and all.
 */
function sanitizeImage(image: Fields): PlanImage | null {
  const [id, url] = [image.id, image.url].map(textOf)
  const note = sanitizeCard(fieldsOf(image.note))
  return id && url && note ? { id, url, note } : null
}

/**
 * Must run on the ids that survived, or an edge could point to a dropped card. Ids are trimmed on
 * both sides, so they still match.
 */
const sanitizeEdges = (edges: unknown, ids: Set<string>): PlanEdge[] =>
  sanitizeList(edges, (edge) => {
    const [from, to] = [textOf(edge.from), textOf(edge.to)]
    const type = VALID_EDGE_TYPES.find((known) => known === edge.type)
    return type && from !== to && ids.has(from) && ids.has(to) ? { from, to, type } : null
  })

function sanitizeModule(module: Fields): PlanModule | null {
  const key = MODULE_ORDER.find((known) => known === module.key)
  const cards = sanitizeList(module.cards, sanitizeCard)
  const images = sanitizeList(module.images, sanitizeImage)
  if (!key || cards.length + images.length === 0) return null
  // Notes have ids of their own, so an edge may begin or end at one.
  const ids = [...cards, ...images, ...images.map(({ note }) => note)].map(({ id }) => id)
  const edges = sanitizeEdges(module.edges, new Set(ids))
  return { key, title: textOf(module.title), cards, images, edges }
}

/** Leaves out whatever can't be laid out; null when nothing is left. */
export function validateCanvasPlan(value: unknown): CanvasPlan | null {
  const { fileName, modules } = fieldsOf(value)
  const valid = sanitizeList(modules, sanitizeModule)
  return valid.length > 0
    ? { fileName: textOf(fileName) || FALLBACK_FILE_NAME, modules: valid }
    : null
}
