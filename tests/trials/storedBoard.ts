import { setTimeout as wait } from 'node:timers/promises'
import { readMeta } from '../../src/renderer/canvasData/board/readBoard'
import type { CanvasDetail, CanvasNode } from '../../src/renderer/canvasData/records'
import { bitmap } from './bitmap'
import type { ShownBoard } from './shownBoard'

/** What was under way when the page was left goes out again once it can't arrive any more. */
const ARRIVAL_MS = 90_000
/** A card's middle may be told a little differently before the card is drawn. */
const BORDER = 110

const textOf = ({ title, content }: CanvasNode) => (title || content || '').trim()

function describe({ title, nodes, edges }: CanvasDetail) {
  const cards = nodes.map(
    (node) =>
      `${textOf(node)}, ${node.width} wide, at translate(${Math.round(node.position_x)}px, ${Math.round(node.position_y)}px)`,
  )
  return { title, cards: cards.sort(), lineCount: edges.length }
}

/** Notes well inside a column belong to it. How high a picture is, only the board knows. */
function findStrays({ nodes, scaffold_layout }: CanvasDetail): string[] {
  if (!scaffold_layout) return []
  const { columns } = JSON.parse(scaffold_layout) as {
    columns: { stage_key: string; x: number; y: number; width: number; height: number }[]
  }
  return nodes.flatMap((node) => {
    if (node.node_type !== 'user_note') return []
    const [x, y] = [node.position_x + (node.width ?? 0) / 2, node.position_y + 60]
    const column = columns.find(
      (one) =>
        x > one.x + BORDER &&
        x < one.x + one.width - BORDER &&
        y > one.y + BORDER &&
        y < one.y + one.height - BORDER,
    )
    if (!column || node.stage === `double_diamond:${column.stage_key}`) return []
    return [`"${textOf(node)}" lies in ${column.stage_key} and is stored in "${node.stage}"`]
  })
}

/** Pictures are named after their widths. */
async function findBrokenPictures({ nodes }: CanvasDetail): Promise<string[]> {
  const pictures = nodes.filter(({ node_type }) => node_type === 'image')
  const broken = await Promise.all(
    pictures.map(async (node) => {
      const address = node.image_url || readMeta(node.meta).image_url || ''
      const bytes = Buffer.from(await (await fetch(address)).arrayBuffer())
      const [width, height] = [bytes.readInt32LE(18), bytes.readInt32LE(22)]
      const isWhole = bytes.equals(bitmap(width, height)) && textOf(node).startsWith(`${width} `)
      return isWhole ? [] : [`the picture "${textOf(node)}" is another one`]
    }),
  )
  return broken.flat()
}

/** In which way the services hold something else than the board shows, once all has arrived. */
export async function findDifferences(
  read: () => Promise<CanvasDetail>,
  shown: ShownBoard,
): Promise<string[]> {
  const expected = JSON.stringify({
    title: shown.title,
    cards: shown.cards,
    lineCount: shown.lines.length,
  })
  const end = Date.now() + ARRIVAL_MS
  let canvas = await read()
  while (JSON.stringify(describe(canvas)) !== expected && Date.now() < end) {
    await wait(500)
    canvas = await read()
  }
  const stored = JSON.stringify(describe(canvas))
  return [
    ...(stored === expected ? [] : [`the services hold ${stored}, shown is ${expected}`]),
    ...findStrays(canvas),
    ...(await findBrokenPictures(canvas)),
  ]
}
