import { stripVTControlCharacters } from 'node:util'
import { startCommand } from './startCommand'

const MAX_OUTPUT = 30_000
/** What a command left running in the background may still hold its output open. */
const DRAIN_MS = 1000

/** As a terminal shows it: without colours, and of a progress only its last state. */
const asShown = (text: string): string =>
  stripVTControlCharacters(text).replace(/[^\n]*\r(?=[^\r\n])/g, '')

/** Keeps the beginning and the end of an output that is too long to read. */
function createOutput() {
  let head = ''
  let tail = ''
  let left = 0
  return {
    add(chunk: string): void {
      const room = MAX_OUTPUT / 2 - head.length
      head += chunk.slice(0, room)
      tail += chunk.slice(room)
      const excess = tail.length - MAX_OUTPUT / 2
      if (excess <= 0) return
      left += excess
      tail = tail.slice(excess)
    },
    text: () => asShown(left ? `${head}\n(${left} characters left out)\n${tail}` : head + tail),
  }
}

export interface Command {
  program: string
  args: string[]
  cwd: string
  env: NodeJS.ProcessEnv
  limitMs: number
  signal: AbortSignal
}

export interface Outcome {
  output: string
  /** Undefined when it took too long. */
  status: number | undefined
}

/** Runs a program to its end, or until nobody waits for it any more. */
export async function runCommand(command: Command): Promise<Outcome> {
  const { program, args, cwd, env, limitMs, signal } = command
  signal.throwIfAborted()
  const { child, stop } = startCommand(program, args, { cwd, env })
  const output = createOutput()
  const streams = [child.stdout!, child.stderr!]
  for (const stream of streams) stream.setEncoding('utf8').on('data', output.add)
  signal.addEventListener('abort', stop, { once: true })
  let isLate = false
  const limit = setTimeout(() => {
    isLate = true
    stop()
  }, limitMs)
  try {
    const status = await new Promise<number>((resolve, reject) => {
      child.on('error', reject)
      child.on('close', (code) => resolve(code ?? 1))
      child.on('exit', (code) => setTimeout(() => resolve(code ?? 1), DRAIN_MS))
    })
    signal.throwIfAborted()
    return { output: output.text(), status: isLate ? undefined : status }
  } finally {
    clearTimeout(limit)
    signal.removeEventListener('abort', stop)
    // What runs on in the background can still write, though nobody reads it.
    for (const stream of streams) stream.off('data', output.add).resume()
  }
}
