import { measureNames } from './measureNames'
import type { Chart } from './types'

export interface Axis {
  type: string
  data: string[]
  axisLabel: { fontSize: number }
}

/** The renderer leaves out names that stand closer. */
const BETWEEN_NAMES = 6
/** Narrower names would come to a letter a line. */
const MIN_NAME = 60

/** Names without room side by side break into lines, lean or stand upright. Of too many, some are left out. */
export function fitNames(
  chart: Chart,
  { data, axisLabel: { fontSize } }: Axis,
  height: number,
): void {
  const [first, second] = [0, 1].map((place) => chart.convertToPixel({ xAxisIndex: 0 }, place))
  const room = Number(second) - Number(first)
  const width = room - BETWEEN_NAMES
  const names = measureNames(data, fontSize)
  // Chinese breaks anywhere, its brackets too.
  const words = data.flatMap((name) => name.match(/[!-\u10ff]+/g) ?? [])
  const leaning = (height / 2) * Math.SQRT2
  let axisLabel: object = { rotate: 0 }
  // Names that lean below a low chart would show less than a line of theirs.
  if (width > MIN_NAME && (measureNames(words, fontSize).width <= width || leaning < width))
    axisLabel = { rotate: 0, width, overflow: 'break' }
  else if (names.width > width && names.height * Math.SQRT2 < room)
    axisLabel = { rotate: 45, width: leaning, overflow: 'truncate' }
  else if (names.width > width && names.height < room)
    axisLabel = { rotate: 90, width: height / 2, overflow: 'truncate' }
  chart.setOption({ xAxis: { axisLabel } })
}
