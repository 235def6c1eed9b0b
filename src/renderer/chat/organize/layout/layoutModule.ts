import { t } from '../../../i18n'
import type { PlanCard, PlanModule } from '../plan/canvasPlan'

/** Units in a row of a module, and modules in a row of the board. */
const COLS = 3
/** Between neighbours of a module, in every direction. */
const GAP = 64
const NOTE_WIDTH = 220
const IMAGE_WIDTH = 220
/** Of a picture whose shape isn't known; lower ones take as much room. */
const IMAGE_HEIGHT = 160
/** Stands below each picture. */
const CAPTION_HEIGHT = 42
/** Also the smallest width of a module. */
const TITLE_WIDTH = 300
const MODULE_TITLE_HEIGHT = 52
const TITLE_CONTENT_GAP = 64

const CHARS_PER_LINE = 16
const LINE_HEIGHT = 20
const NOTE_VPADDING = 40
const HEADING_HEIGHT = 24
const MIN_BODY_LINES = 2

/** A card to be, at its place on the board. */
export interface LayoutElement {
  kind: 'module_title' | 'card' | 'image' | 'note'
  id: string
  moduleKey: PlanModule['key']
  title: string
  body?: string
  url?: string
  x: number
  y: number
  width: number
  height: number
}

/** Cards that stay together, at a place of their own. */
interface Placeable {
  width: number
  height: number
  place(x: number, y: number): LayoutElement[]
}

/** From the text alone: nothing is drawn yet. */
export function estimateNoteHeight(body: string): number {
  const lines = body
    .split('\n')
    .reduce((sum, line) => sum + Math.max(1, Math.ceil(line.length / CHARS_PER_LINE)), 0)
  return NOTE_VPADDING + HEADING_HEIGHT + Math.max(MIN_BODY_LINES, lines) * LINE_HEIGHT
}

function buildContentUnits({ key: moduleKey, cards, images }: PlanModule): Placeable[] {
  const text = (kind: 'card' | 'note', { id, heading: title, body }: PlanCard) => {
    const size = { width: NOTE_WIDTH, height: estimateNoteHeight(body) }
    return { kind, id, moduleKey, title, body, ...size }
  }
  const cardUnits = cards.map((plan): Placeable => {
    const card = text('card', plan)
    return { ...card, place: (x, y) => [{ ...card, x, y }] }
  })
  const imageUnits = images.map(({ id, url, shape = 0, note: plan }): Placeable => {
    const note = text('note', plan)
    const title = note.title || t('canvas.node.imageFallbackTitle')
    const whole = Math.round(IMAGE_WIDTH * shape) + CAPTION_HEIGHT
    const size = { width: IMAGE_WIDTH, height: Math.max(IMAGE_HEIGHT, whole) }
    return {
      width: IMAGE_WIDTH + GAP + NOTE_WIDTH,
      height: Math.max(size.height, note.height),
      place: (x, y) => [
        { kind: 'image', id, moduleKey, title, url, ...size, x, y },
        { ...note, x: x + IMAGE_WIDTH + GAP, y },
      ],
    }
  })
  return [...cardUnits, ...imageUnits]
}

/** The rows of a grid, in order; none for an empty list. */
export const rowsOf = <Item>(items: Item[]): Item[][] =>
  Array.from({ length: Math.ceil(items.length / COLS) }, (_, row) =>
    items.slice(row * COLS, (row + 1) * COLS),
  )

/** A title with the module's content below it. */
export function layoutModule(module: PlanModule): Placeable {
  const placed: { unit: Placeable; left: number; top: number }[] = []
  let top = MODULE_TITLE_HEIGHT + TITLE_CONTENT_GAP
  let [width, height] = [TITLE_WIDTH, top]
  for (const row of rowsOf(buildContentUnits(module))) {
    let left = 0
    for (const unit of row) {
      placed.push({ unit, left, top })
      width = Math.max(width, left + unit.width)
      left += unit.width + GAP
    }
    height = top + Math.max(...row.map((unit) => unit.height))
    top = height + GAP
  }
  const { key: moduleKey, title } = module
  const id = `module-title-${moduleKey}`
  const size = { width: TITLE_WIDTH, height: MODULE_TITLE_HEIGHT }
  return {
    width,
    height,
    place: (x, y) => [
      { kind: 'module_title', id, moduleKey, title, ...size, x, y },
      ...placed.flatMap(({ unit, left, top }) => unit.place(x + left, y + top)),
    ],
  }
}
