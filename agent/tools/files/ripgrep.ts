import { spawn } from 'node:child_process'
import { stat } from 'node:fs/promises'
import path from 'node:path'

const MAX_LINE_LENGTH = 500

export interface Search {
  args: string[]
  /** A folder, or one file. */
  place: string
  /** What the agent calls it. */
  name: string
  limit: number
  signal: AbortSignal
}

/** The first lines that the search tool finds, with paths as the agent can go on with them. */
export async function ripgrep({ args, place, name, limit, signal }: Search): Promise<string[]> {
  const { rgPath } = await import('@vscode/ripgrep')
  const isFolder = (await stat(place)).isDirectory()
  const cwd = isFolder ? place : path.dirname(place)
  const own = ['--no-config', '--sort', 'path', `--max-columns=${MAX_LINE_LENGTH}`]
  const target = isFolder ? '.' : `./${path.basename(place)}`
  const folder = isFolder ? name : path.posix.dirname(name)
  const child = spawn(rgPath, [...own, ...args, target], {
    cwd,
    signal,
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  const lines: string[] = []
  let rest = ''
  let complaint = ''
  child.stderr.setEncoding('utf8').on('data', (chunk) => (complaint += chunk))
  child.stdout.setEncoding('utf8').on('data', (chunk) => {
    const whole = (rest + chunk).split('\n')
    rest = whole.pop()!
    lines.push(...whole)
    if (lines.length > limit) child.kill()
  })
  const code = await new Promise((resolve, reject) => {
    child.on('close', resolve)
    child.on('error', reject)
  })
  // It also reports a folder that can't be read, beside what it found.
  if (code === 2 && lines.length === 0) throw new Error(complaint.trim())
  const start = folder === '.' ? '' : `${folder}/`
  return lines.map((line) => line.replace(/^\.[\\/]/, () => start))
}

export function inShort(lines: string[], limit: number): string {
  const more = lines.length > limit ? '\n(there is more)' : ''
  return lines.slice(0, limit).join('\n') + more || '(nothing found)'
}
