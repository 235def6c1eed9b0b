import type { ToolRequest } from '../types'

/**
 * Counts how often in a row a model has asked for the very same, and got it: some never stop by themselves.
 * One that waits for something looks for it again and again, and sees what has changed.
 */
export function countRepeats() {
  let last = ''
  let count = 0
  return (calls: ToolRequest[], results: string[]): number => {
    const step = JSON.stringify([calls.map(({ name, arguments: args }) => [name, args]), results])
    count = step === last ? count + 1 : 0
    last = step
    return count
  }
}
