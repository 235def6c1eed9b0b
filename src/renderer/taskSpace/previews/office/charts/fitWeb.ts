import { clamp } from '@vueuse/core'
import { fitRounds } from './fitRounds'
import type { Round } from './fitRounds'
import { measureNames } from './measureNames'
import type { Letters } from './measureNames'
import type { Room } from './placeLegend'
import type { Chart } from './types'

export interface Web extends Round {
  indicator: { name: string }[]
  axisName: Partial<Letters>
}

/** Between a web and the names around it. */
const NAME_GAP = 16
/** A web in a smaller part of its room can't be read, however long the names beside it are. */
const LEAST_WEB = 0.4

/** Names stand around a web: the first above it, the next ones at its left. */
export function fitWeb(chart: Chart, web: Web, room: Room): void {
  const { indicator, axisName } = web
  const half = indicator.length / 2
  const sizeOf = (from: number, to?: number) =>
    measureNames(
      indicator.slice(from, to).map(({ name }) => name),
      { ...axisName, fontSize: axisName.fontSize ?? 12 },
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
