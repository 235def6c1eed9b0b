import { measureNames } from './measureNames'
import type { Letters } from './measureNames'
import type { Chart } from './types'

export interface Bars {
  type: string
  data: unknown[]
  label?: Letters & { position: string; formatter: (bar: { value: unknown }) => string }
}

const isNegative = (bar: unknown) => Number(Object(bar).value ?? bar) < 0

/** The renderer writes values above bars that lie, too, which is where the next bar may be. */
export function placeValues(chart: Chart, series: Bars[], right: number): void {
  // Beside negative bars there are names, or the chart ends.
  if (series.some(({ data }) => data.some(isNegative))) return
  let width = 0
  const placed = series.map(({ type, data, label }) => {
    if (type !== 'bar' || label?.position !== 'top') return {}
    const values = data.map((value) => label.formatter({ value }))
    width = Math.max(width, measureNames(values, label).width)
    return { label: { position: 'outside' } }
  })
  if (width) chart.setOption({ grid: { right: right + width }, series: placed })
}
