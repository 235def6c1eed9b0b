import { fitNames } from './fitNames'
import type { Axis } from './fitNames'
import { fitRounds } from './fitRounds'
import type { Round } from './fitRounds'
import { fitWeb } from './fitWeb'
import type { Web } from './fitWeb'
import { placeLegend } from './placeLegend'
import { placeValues } from './placeValues'
import type { Bars } from './placeValues'
import type { Chart } from './types'

interface Series extends Round, Bars {
  data: { name?: string }[]
}

/** What the renderer decided. */
interface Drawn {
  title?: { text?: string; top: string | number; textStyle: { fontSize: number } }[]
  grid?: { top: string | number; right: number; bottom: string | number; containLabel: boolean }[]
  xAxis?: Axis[]
  yAxis?: unknown[]
  radar?: Web[]
  series?: Series[]
}

const GAP = 12

/** The renderer knows only the colours that slices have by themselves. */
function colourLegend(chart: Chart, legend: Element, [pie]: Series[]): void {
  const names = pie!.data.map(({ name }) => name)
  for (const entry of legend.children) {
    const dataIndex = names.indexOf(entry.textContent)
    const colour = chart.getVisual({ seriesIndex: 0, dataIndex }, 'color')
    entry.querySelector('svg > *')!.setAttribute('fill', String(colour))
  }
}

/** The renderer draws as if title and legend had the same size in every chart. */
function arrange(chart: Chart): void {
  const { title, grid, xAxis, yAxis, radar, series = [] } = chart.getOption() as unknown as Drawn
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
  } else if (typeof radar?.[0]?.radius === 'string') fitWeb(chart, radar[0], room)
  else if (typeof grid?.[0]?.top === 'number' && typeof grid[0].bottom === 'number') {
    const top = Math.max(grid[0].top, room.top + GAP)
    const bottom = Math.max(grid[0].bottom, chart.getHeight() - room.bottom + GAP)
    const height = chart.getHeight() - top - bottom
    const named = xAxis?.find(({ type }) => type === 'category')
    // Titles of axes need room too, beyond numbers and names of any length.
    const bounds = grid[0].containLabel && {
      containLabel: false,
      outerBoundsMode: 'same',
      outerBoundsClampWidth: 0,
    }
    chart.setOption({
      grid: { top, bottom, ...bounds },
      // Upright at first, names take no width from the bars, which tell how much room each name has.
      xAxis: { nameGap: GAP, axisLabel: { hideOverlap: true, rotate: named ? 90 : 0 } },
      // Longer titles would make it lower.
      yAxis: yAxis?.map(() => ({
        nameGap: GAP,
        nameTruncate: { maxWidth: height * 0.9 },
        axisLabel: { hideOverlap: true },
      })),
    })
    if (named) fitNames(chart, named, height)
    else placeValues(chart, series, grid[0].right)
  }
}

/** Charts join this set once they are drawn. */
export class ArrangedCharts extends Set<Chart> {
  override add(chart: Chart): this {
    arrange(chart)
    return super.add(chart)
  }
}
