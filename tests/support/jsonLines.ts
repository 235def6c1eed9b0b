import type { ChildProcess } from 'node:child_process'
import { createInterface } from 'node:readline'

/** Waits for a line of JSON that a program prints, and keeps those that came before. */
export function jsonLines(program: ChildProcess) {
  const seen: Array<Record<string, any>> = []
  const waiting: Array<() => void> = []
  const wake = () => waiting.splice(0).forEach((resume) => resume())
  createInterface({ input: program.stdout! }).on('line', (line) => {
    if (!line.startsWith('{')) return
    seen.push(JSON.parse(line))
    wake()
  })
  program.on('exit', wake)

  return async function next(key: string): Promise<any> {
    for (;;) {
      const index = seen.findIndex((record) => key in record)
      if (index >= 0) return seen.splice(index, 1)[0]![key]
      if (program.exitCode !== null) throw new Error(`The program ended without "${key}"`)
      await new Promise<void>((resolve) => waiting.push(resolve))
    }
  }
}
