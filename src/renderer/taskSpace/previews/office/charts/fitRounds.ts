import type { Room } from './placeLegend'
import type { Chart } from './types'

/** A pie, a ring or a web. */
export interface Round {
  radius: string | string[] | number
}

/** In the middle of their room, and no larger than it. */
export function fitRounds(chart: Chart, rounds: Round[], room: Room, margin: number) {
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
