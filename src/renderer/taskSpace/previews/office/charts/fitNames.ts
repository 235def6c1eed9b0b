import { clamp } from '@vueuse/core'
import { breakName, fitWords, SMALLEST } from './breakName'
import { measureNames } from './measureNames'
import type { Letters } from './measureNames'
import type { Chart } from './types'

export interface Axis {
  type: string
  data: string[]
  axisLabel: Letters
}

/** The renderer leaves out names that stand closer. */
const BETWEEN_NAMES = 6
/** Narrower names would come to a letter a line. */
const MIN_NAME = 60

/** Names without room side by side break into lines, lean or stand upright. Of too many, some are left out. */
export function fitNames(chart: Chart, { data, axisLabel: letters }: Axis, height: number): void {
  const [first, second] = [0, 1].map((place) => chart.convertToPixel({ xAxisIndex: 0 }, place))
  const room = Number(second) - Number(first)
  const width = room - BETWEEN_NAMES
  const names = measureNames(data, letters)
  const leaning = (height / 2) * Math.SQRT2
  const inLines = (fontSize: number, longest: number) => ({
    fontSize,
    formatter: (name: string) => breakName(name, { ...letters, fontSize }, longest),
  })

  const canBreak = width > MIN_NAME
  const fontSize = canBreak && fitWords(data, letters, width, names.width > leaning)
  let axisLabel: object = { rotate: 0 }
  if (fontSize) axisLabel = { rotate: 0, ...inLines(fontSize, width) }
  // Names that lean below a low chart would show less than a line of theirs.
  else if (canBreak && leaning < width) axisLabel = { rotate: 0, width, overflow: 'break' }
  else if (names.width > width && names.height * Math.SQRT2 < room) {
    const share = clamp(leaning / names.width, SMALLEST, 1)
    const { formatter, ...smaller } = inLines(letters.fontSize * share, leaning)
    const lines = measureNames(data.map(formatter), { ...letters, ...smaller })
    axisLabel =
      lines.height * Math.SQRT2 < room
        ? { rotate: 45, ...smaller, formatter, verticalAlign: 'top' }
        : { rotate: 45, ...smaller, width: leaning, overflow: 'truncate' }
  } else if (names.width > width && names.height < room)
    axisLabel = { rotate: 90, width: height / 2, overflow: 'truncate' }
  chart.setOption({ xAxis: { axisLabel } })
}
