import { isRecord } from '../../../../shared/isRecord'
import { DOUBLE_DIAMOND_STAGES } from '../../../canvasData/stages/doubleDiamond'

/** Where a column stands on the board. */
export interface StageRect {
  stage_key: string
  x: number
  y: number
  width: number
  height: number
}

/** Stored with the canvas, as text. */
export interface ScaffoldLayout {
  version: number
  columns: StageRect[]
  /** Only there while the columns are hidden. */
  hidden?: true
}

const WIDTH = 540
const GAP = 60

export const DEFAULT_DOUBLE_DIAMOND_LAYOUT = (): ScaffoldLayout => ({
  version: 1,
  columns: DOUBLE_DIAMOND_STAGES.map(({ stage_key }, index) => ({
    stage_key,
    x: 80 + index * (WIDTH + GAP),
    y: 120,
    width: WIDTH,
    height: 1000,
  })),
})

function readJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** Text that holds no columns stands for the layout that a canvas begins with. */
export function parseLayout(text: string): ScaffoldLayout {
  const stored = readJson(text)
  if (!isRecord(stored) || !Array.isArray(stored.columns) || !stored.columns.length)
    return DEFAULT_DOUBLE_DIAMOND_LAYOUT()
  return {
    version: Number(stored.version ?? 1),
    columns: stored.columns as StageRect[],
    ...(stored.hidden ? { hidden: true } : {}),
  }
}
