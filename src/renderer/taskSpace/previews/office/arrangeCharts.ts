import type { SlideRendererOptions } from '@aiden0z/pptx-renderer'
import { placeLegend } from './placeLegend'
import type { Room } from './placeLegend'

type Charts = NonNullable<SlideRendererOptions['chartInstances']>
type Chart = Parameters<Charts['add']>[0]

/** A pie, a ring or a web. */
interface Round {
  radius: string | string[] | number
}

interface Series extends Round {
  type: string
  data: { name?: string }[]
}

/** What the renderer decided. */
interface Drawn {
  title?: { text?: string; top: string | number; textStyle: { fontSize: number } }[]
  grid?: { top: string | number; bottom: string | number }[]
  xAxis?: { type: string }[]
  radar?: Round[]
  series?: Series[]
}

const GAP = 12
/** Names stand around a web. */
const NAMES = 32
/** Narrower names would come to a letter a line. */
const MIN_NAME = 60

/** The renderer knows only the colours that slices have by themselves. */
function colourLegend(chart: Chart, legend: Element, [pie]: Series[]): void {
  const names = pie!.data.map(({ name }) => name)
  for (const entry of legend.children) {
    const dataIndex = names.indexOf(entry.textContent)
    const colour = chart.getVisual({ seriesIndex: 0, dataIndex }, 'color')
    entry.querySelector('svg > *')!.setAttribute('fill', String(colour))
  }
}

function fitRounds(chart: Chart, rounds: Round[], room: Room, margin: number) {
  const half = Math.min(chart.getWidth(), chart.getHeight()) / 2
  const radii = rounds.map(({ radius }) =>
    [0, radius]
      .flat()
      .slice(-2)
      .map((share) => (parseFloat(String(share)) / 100) * half),
  )
  const [width, height] = [room.right - room.left, room.bottom - room.top]
  const scale = Math.min(1, (Math.min(width, height) / 2 - margin) / Math.max(...radii.flat()))
  const center = [room.left + width / 2, room.top + height / 2]
  return radii.map((radius) => ({ center, radius: radius.map((length) => length * scale) }))
}

/** Names that have no room side by side break into lines, or are left out. */
function fitNames(chart: Chart): void {
  const [first, second] = [0, 1].map((place) => chart.convertToPixel({ xAxisIndex: 0 }, place))
  const width = Number(second) - Number(first) - 4
  const axisLabel = { hideOverlap: true, ...(width > MIN_NAME && { width, overflow: 'break' }) }
  chart.setOption({ xAxis: { axisLabel } })
}

/** The renderer draws as if title and legend had the same size in every chart. */
function arrange(chart: Chart): void {
  const { title, grid, xAxis, radar, series = [] } = chart.getOption() as unknown as Drawn
  const room = { left: 0, top: 0, right: chart.getWidth(), bottom: chart.getHeight() }
  if (title?.[0]?.text)
    room.top = (parseFloat(String(title[0].top)) || 0) + title[0].textStyle.fontSize + GAP
  const legend = chart
    .getDom()
    .parentElement!.querySelector<HTMLElement>('.pptx-chart-custom-legend')
  if (legend) placeLegend(legend, room)

  if (series[0]?.type === 'pie') {
    if (legend) colourLegend(chart, legend, series)
    chart.setOption({ series: fitRounds(chart, series, room, GAP) })
  } else if (typeof radar?.[0]?.radius === 'string')
    chart.setOption({ radar: fitRounds(chart, radar, room, NAMES) })
  else if (typeof grid?.[0]?.top === 'number' && typeof grid[0].bottom === 'number') {
    const top = Math.max(grid[0].top, room.top + GAP)
    const bottom = Math.max(grid[0].bottom, chart.getHeight() - room.bottom + GAP)
    chart.setOption({ grid: { top, bottom }, yAxis: { axisLabel: { hideOverlap: true } } })
    if (xAxis?.[0]?.type === 'category') fitNames(chart)
  }
}

/** Charts join this set once they are drawn. */
export class ArrangedCharts extends Set<Chart> {
  override add(chart: Chart): this {
    arrange(chart)
    return super.add(chart)
  }
}
