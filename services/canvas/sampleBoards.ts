/*
 * Fills new boards with cards and lines: a small designed one that shows several kinds of card
 * over four stages, and one of a chosen size laid out as a grid. Both create the project, add the
 * cards and then join them by lines, in that order, because lines need the ids that `addNodes`
 * gives out. Texts are pairs, and `language` picks one of the two.
 */
import type { InBoth } from '../experts/sampleExpert'
import { EXPERTS } from '../experts/experts'
import { INSPIRATIONS } from '../inspirations/inspirations'
import { addEdges, addNodes } from './boardChanges'
import type { CanvasStore } from './canvasStore'

type Fields = Record<string, unknown>

export interface BoardParts {
  origin(): string
  /** The signed address of a sample picture. */
  pictureOf(id: number): string
  /**
   * Index into the text pairs: 0 for Chinese, 1 for English.
   */
  language: 0 | 1
}

const STAGES = ['discover', 'define', 'develop', 'deliver']
const COLUMN = { width: 540, height: 1000, gap: 60 }
/**
 * The four columns start at 80, 680, 1280 and 1880.
 */
const columnX = (index: number) => 80 + index * (COLUMN.width + COLUMN.gap)

/**
 * Kept as text because `scaffold_layout` is a string. The top of 120 is repeated in `place`, so a
 * change to one has to reach the other, or cards no longer line up with their columns.
 */
const LAYOUT = JSON.stringify({
  version: 1,
  columns: STAGES.map((stage_key, index) => ({
    stage_key,
    x: columnX(index),
    y: 120,
    width: COLUMN.width,
    height: COLUMN.height,
  })),
})

const TITLE: InBoth = ['社区阅读角', 'A reading corner for the neighbourhood']
/**
 * `sampleCards` picks notes by index, so their order matters; the large board repeats them in
 * turn.
 */
const NOTES: InBoth[] = [
  ['谁会在这里停下来读十分钟？', 'Who stops here to read for ten minutes?'],
  ['光线来自西侧，傍晚很刺眼。', 'Light comes from the west and glares in the evening.'],
  ['核心问题：怎样让路过变成停留？', 'The core question: how does passing by become staying?'],
  ['方案 A：可以转动的矮墙', 'Option A: a low wall that turns'],
  ['周六试摆一天，数一数坐下的人。', 'Try it out on Saturday, and count who sits down.'],
]
const REVIEW = {
  title: ['边界还不够清楚', 'The edge is not clear yet'] as InBoth,
  content: [
    '**1. 边界还不够清楚**\n矮墙与座位同色，远看连成一片；让座面浅一些，人会先看到可以坐的地方。\n\n**2. 光要有人管**\n傍晚的斜光正好落在书页上，加一道可以拉下的布帘。',
    '**1. The edge is not clear yet**\nWall and seat share one colour and melt together from afar; lighten the seat, and people see first where to sit.\n\n**2. Somebody has to mind the light**\nThe low evening sun falls right onto the page. Add a blind that can be pulled down.',
  ] as InBoth,
}
const QUESTIONS: { title: InBoth; insight: InBoth }[] = [
  {
    title: [
      '如何在没有管理员的前提下，让书自己回到原位？',
      'How might we, given nobody on duty, enable books to find their way back?',
    ],
    insight: ['归还是一种邀请，而不是规则。', 'Returning a book is an invitation, not a rule.'],
  },
  {
    title: [
      '如何在十平方米里，让陌生人愿意并排坐下？',
      'How might we, given ten square metres, enable strangers to sit side by side?',
    ],
    insight: ['距离由朝向决定，而不只是米数。', 'Facing decides distance, not metres alone.'],
  },
]

function sampleCards({ pictureOf, language, origin }: BoardParts): Fields[] {
  const read = (text: InBoth) => text[language]
  // Offsets are counted from the column's corner: `place(2, 40, 130)` gives x 1320 and y 250.
  const place = (column: number, x: number, y: number) => ({
    position_x: columnX(column) + x,
    position_y: 120 + y,
    stage: `double_diamond:${STAGES[column]}`,
  })
  const note = (index: number, column: number, x: number, y: number) => ({
    node_type: 'user_note',
    content: read(NOTES[index]!),
    width: 180,
    ...place(column, x, y),
  })
  // `index` counts from 0 and picture ids from 1, so index 9 shows picture 10, the one the
  // critique card names as its source.
  const picture = (index: number, column: number, x: number, y: number) => ({
    node_type: 'image',
    title: read(INSPIRATIONS[index]!.title),
    image_url: pictureOf(index + 1),
    width: 220,
    meta: { source_label: 'dido', image_id: index + 1, image_url: pictureOf(index + 1) },
    ...place(column, x, y),
  })
  const expert = EXPERTS[0]!
  // The given `meta` is spread last and may replace `card_source` or `card_stage`; `more` cannot
  // set `meta`, which is written after it.
  const card = (
    source: string,
    column: number,
    x: number,
    y: number,
    more: Fields,
    meta: Fields,
  ) => ({
    node_type: 'ai_card',
    width: 280,
    ...place(column, x, y),
    ...more,
    meta: { card_source: source, card_stage: STAGES[column], ...meta },
  })
  // `LINES` refers to these cards by position, so inserting or moving one shifts the ends of the
  // lines.
  return [
    picture(0, 0, 30, 130),
    picture(4, 0, 280, 130),
    note(0, 0, 40, 420),
    note(1, 0, 280, 460),
    note(2, 1, 40, 130),
    card(
      'question',
      1,
      120,
      320,
      { title: read(QUESTIONS[0]!.title) },
      {
        source_images: [pictureOf(1), '__note__'],
        question_items: QUESTIONS.map(({ title, insight }) => ({
          type: '',
          subtitle: '',
          title: read(title),
          insight: read(insight),
        })),
      },
    ),
    picture(9, 2, 40, 130),
    note(3, 2, 300, 150),
    card(
      'critique',
      2,
      120,
      440,
      { title: read(REVIEW.title), content: read(REVIEW.content) },
      {
        source_images: [pictureOf(10), '__note__'],
        expert_name: read(expert.name),
        expert_role: read(expert.title),
        expert_icon: `${origin()}/experts/pictures/${expert.slug}.svg`,
      },
    ),
    note(4, 3, 60, 140),
  ]
}

/**
 * Positions in the list from `sampleCards`: [4, 5] joins the core question to the question card.
 * Cards 1 and 3 have no line.
 */
const LINES = [
  [0, 2],
  [2, 4],
  [4, 5],
  [5, 7],
  [6, 8],
  [8, 9],
]

const lineBetween = (source_node_id: number, target_node_id: number) => ({
  source_node_id,
  target_node_id,
  source_handle: 'right',
  target_handle: 'left',
  edge_type: 'manual',
})

/** A board with something of each kind on it. */
export function layOutSampleBoard(store: CanvasStore, userId: string, parts: BoardParts): number {
  const { id } = store.create(userId, TITLE[parts.language])
  store.change(id, (canvas) =>
    Object.assign(canvas, { scaffold_type: 'double_diamond', scaffold_layout: LAYOUT }),
  )
  const nodes = addNodes(store, id, sampleCards(parts))
  addEdges(
    store,
    id,
    LINES.map(([from, to]) => lineBetween(nodes[from!]!.id, nodes[to!]!.id)),
  )
  return id
}

const COLUMNS = 40

/** As much as organising long conversations makes. */
export function layOutLargeBoard(
  store: CanvasStore,
  userId: string,
  { pictureOf, language }: BoardParts,
  count: number,
): number {
  const { id } = store.create(userId, `${TITLE[language]} · ${count}`)
  const cards = Array.from({ length: count }, (_, index) => {
    // Rows of 40: card 41, counted from 0, stands at x 280 and y 260.
    const place = {
      position_x: (index % COLUMNS) * 280,
      position_y: Math.floor(index / COLUMNS) * 260,
    }
    const text = NOTES[index % NOTES.length]![language]
    // Cards 0, 3, 6 and so on are pictures, the rest notes.
    return index % 3
      ? { node_type: 'user_note', content: `${index + 1}. ${text}`, width: 180, ...place }
      : {
          node_type: 'image',
          title: text,
          image_url: pictureOf((index % 40) + 1),
          width: 240,
          ...place,
        }
  })
  const nodes = addNodes(store, id, cards)
  const lines = nodes
    .filter((_, index) => index % 2 === 0 && index + 1 < nodes.length)
    .map((node, index) => lineBetween(node.id, nodes[2 * index + 1]!.id))
  addEdges(store, id, lines)
  return id
}
