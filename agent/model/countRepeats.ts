import type { ToolRequest } from '../types'

/** Counts how often in a row a model has asked for the very same: some never stop by themselves. */
export function countRepeats() {
  let last = ''
  let count = 0
  return (calls: ToolRequest[]): number => {
    const asked = JSON.stringify(calls.map(({ name, arguments: args }) => [name, args]))
    count = asked === last ? count + 1 : 0
    last = asked
    return count
  }
}
