import { computed, ref } from 'vue'
import { centreOf, nodeRectangle } from '../flow/nodeRectangle'
import type { Placed } from '../flow/nodeRectangle'
import type { Point } from '../types'
import { DEFAULT_DOUBLE_DIAMOND_LAYOUT, parseLayout } from './scaffoldLayout'
import type { ScaffoldLayout, StageRect } from './scaffoldLayout'
import {
  buildStageValue,
  DOUBLE_DIAMOND_STAGES,
  SCAFFOLD_TYPE_DOUBLE_DIAMOND,
} from '../../../canvasData/stages/doubleDiamond'
import type { Stage } from '../../../canvasData/stages/doubleDiamond'

export interface StageColumn extends Stage {
  /** What the cards in it carry. */
  stage: string
  rect: StageRect
}

function toColumn(rect: StageRect): StageColumn {
  const { stage_key } = rect
  const known = DOUBLE_DIAMOND_STAGES.find((stage) => stage.stage_key === stage_key)
  return {
    ...(known ?? {
      stage_key,
      index: 0,
      label_zh: stage_key,
      label_en: stage_key,
      nature: '发散',
    }),
    stage: buildStageValue(SCAFFOLD_TYPE_DOUBLE_DIAMOND, stage_key),
    rect: { ...rect },
  }
}

const holds = ({ x, y, width, height }: StageRect, point: Point) =>
  point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height

/** The columns of one board, whether they show or not. */
export function useStageColumns() {
  const scaffoldType = ref('')
  const hidden = ref(false)
  const columns = ref<StageColumn[]>([])
  const isApplied = computed(() => scaffoldType.value !== '')
  const isVisible = computed(() => isApplied.value && !hidden.value)

  function take(layout: ScaffoldLayout): void {
    hidden.value = layout.hidden ?? false
    columns.value = layout.columns.map(toColumn)
  }

  const serializeLayout = () =>
    JSON.stringify({
      version: 1,
      columns: columns.value.map(({ rect }) => rect),
      ...(hidden.value && { hidden: true }),
    })

  const hitTest = (point: Point): StageColumn | undefined =>
    isVisible.value ? columns.value.find(({ rect }) => holds(rect, point)) : undefined
  /** Empty outside every column. */
  const hitStage = (point: Point): string => hitTest(point)?.stage ?? ''

  return {
    columns,
    hidden,
    isApplied,
    isVisible,
    init(type: string, storedLayout: string): void {
      scaffoldType.value = type
      if (type === SCAFFOLD_TYPE_DOUBLE_DIAMOND) take(parseLayout(storedLayout))
      else columns.value = []
    },
    /** Begins anew, wherever the columns stood. */
    apply(): string {
      scaffoldType.value = SCAFFOLD_TYPE_DOUBLE_DIAMOND
      take(DEFAULT_DOUBLE_DIAMOND_LAYOUT())
      return serializeLayout()
    },
    hide: () => void (hidden.value = true),
    show: () => void (hidden.value = false),
    hitTest,
    hitStage,
    /** A card lies where its middle does. */
    stageUnder: (card: Placed): string => hitStage(centreOf(nodeRectangle(card))),
    updateColumns(rects: StageRect[]): string {
      for (const column of columns.value) {
        const rect = rects.find(({ stage_key }) => stage_key === column.stage_key)
        if (rect) column.rect = { ...rect }
      }
      return serializeLayout()
    },
    serializeLayout,
  }
}

export type StageColumns = ReturnType<typeof useStageColumns>
