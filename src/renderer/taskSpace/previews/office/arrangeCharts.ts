import type { SlideRendererOptions } from '@aiden0z/pptx-renderer'
import { clamp } from '@vueuse/core'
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

interface Web extends Round {
  indicator: { name: string }[]
  axisName: { fontSize?: number }
}

interface Axis {
  type: string
  data: string[]
  axisLabel: { fontSize: number }
}

/** What the renderer decided. */
interface Drawn {
  title?: { text?: string; top: string | number; textStyle: { fontSize: number } }[]
  grid?: { top: string | number; bottom: string | number; containLabel: boolean }[]
  xAxis?: Axis[]
  yAxis?: unknown[]
  radar?: Web[]
  series?: Series[]
}

const GAP = 12
/** Between a web and the names around it. */
const NAME_GAP = 16
/** A web in a smaller part of its room can't be read, however long the names beside it are. */
const LEAST_WEB = 0.4
/** The renderer leaves out names that stand closer. */
const BETWEEN_NAMES = 6
/** Narrower names would come to a letter a line. */
const MIN_NAME = 60

/** What the largest of some names need. */
function measure(names: string[], fontSize: number) {
  const pen = document.createElement('canvas').getContext('2d')!
  pen.font = `${fontSize}px sans-serif`
  const lines = names.map((name) => name.split('\n'))
  return {
    width: Math.ceil(Math.max(0, ...lines.flat().map((line) => pen.measureText(line).width))),
    height: Math.max(...lines.map(({ length }) => length)) * fontSize,
  }
}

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

/** Names stand around a web: the first above it, the next ones at its left. */
function fitWeb(chart: Chart, web: Web, room: Room): void {
  const { indicator, axisName } = web
  const half = indicator.length / 2
  const sizeOf = (from: number, to?: number) =>
    measure(
      indicator.slice(from, to).map(({ name }) => name),
      axisName.fontSize ?? 12,
    )
  const { height } = sizeOf(0)
  const [left, right] = [sizeOf(1, Math.ceil(half)).width, sizeOf(Math.floor(half) + 1).width]
  const [width, depth] = [room.right - room.left, room.bottom - room.top]
  const most = width - 2 * NAME_GAP - Math.min(width, depth) * LEAST_WEB
  const share = Math.min(1, most / (left + right))
  const inner = {
    left: room.left + left * share + NAME_GAP,
    top: room.top + height + NAME_GAP,
    right: room.right - right * share - NAME_GAP,
    bottom: room.bottom - height - NAME_GAP,
  }
  const [fitted] = fitRounds(chart, [web], inner, 0)
  const radius = fitted!.radius[1]!
  // Beside its middle only where names need that.
  const x = clamp((room.left + room.right) / 2, inner.left + radius, inner.right - radius)
  // The renderer cuts names that fit exactly.
  const beside = radius + NAME_GAP - 1
  const names = indicator.map((one, index) => {
    const maxWidth = (index < half ? x - room.left : room.right - x) - beside
    return index % half ? { ...one, nameTruncate: { maxWidth } } : one
  })
  chart.setOption({ radar: { center: [x, fitted!.center[1]], radius, indicator: names } })
}

/** Names without room side by side break into lines, lean or stand upright. Of too many, some are left out. */
function fitNames(chart: Chart, { data, axisLabel: { fontSize } }: Axis, height: number): void {
  const [first, second] = [0, 1].map((place) => chart.convertToPixel({ xAxisIndex: 0 }, place))
  const room = Number(second) - Number(first)
  const width = room - BETWEEN_NAMES
  const names = measure(data, fontSize)
  const words = data.flatMap((name) => name.match(/[^\s\p{Script=Han}]+/gu) ?? [])
  const leaning = (height / 2) * Math.SQRT2
  let axisLabel: object = { rotate: 0 }
  // Words break only in names that are too long to lean.
  if (width > MIN_NAME && (measure(words, fontSize).width <= width || names.width > leaning))
    axisLabel = { rotate: 0, width, overflow: 'break' }
  else if (names.width > width && names.height * Math.SQRT2 < room)
    axisLabel = { rotate: 45, width: leaning, overflow: 'truncate' }
  else if (names.width > width && names.height < room)
    axisLabel = { rotate: 90, width: height / 2, overflow: 'truncate' }
  chart.setOption({ xAxis: { axisLabel } })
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
  }
}

/** Charts join this set once they are drawn. */
export class ArrangedCharts extends Set<Chart> {
  override add(chart: Chart): this {
    arrange(chart)
    return super.add(chart)
  }
}
