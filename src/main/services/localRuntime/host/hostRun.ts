import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { setTimeout as wait } from 'node:timers/promises'
import { deferred } from '../deferred'
import { parseStartupLine } from './startupLine'
import type { ZuvStartupInfo } from './startupLine'
import { redactSecrets, summarizeStderr } from './stderrSummary'

const KILL_TIMEOUT_MS = 5_000
const LAST_WORDS_MS = 100
const KEPT_LINES = 20
const TOLD_LINES = 5

interface RunOptions {
  nodeBinary: string
  args: string[]
  env: NodeJS.ProcessEnv
  startupTimeoutMs: number
  onStderr?: (summary: string) => void
}

export interface HostExit {
  code: number | null
  signal: string | null
  /** Since it told its address; 0 when it never did. */
  lifetimeMs: number
  /** The last that it said. */
  hint: string
}

export interface HostRun {
  child: ChildProcess
  started: Promise<ZuvStartupInfo>
  /** Undefined when it was ended on purpose, or never ran. */
  ended: Promise<HostExit | undefined>
  end(): Promise<void>
}

/** One life of the runtime's process. */
export function runHost(options: RunOptions): HostRun {
  const { nodeBinary, args, env, startupTimeoutMs, onStderr } = options
  // The runtime ends by itself when the message channel closes.
  const child = spawn(nodeBinary, args, { env, stdio: ['ignore', 'pipe', 'pipe', 'ipc'] })
  const started = deferred<ZuvStartupInfo>()
  const ended = deferred<HostExit | undefined>()
  const lines: string[] = []
  let startedAt = 0
  let isUnwanted = false

  const limit = setTimeout(() => {
    started.reject(new Error(`zuv host 启动超时（${startupTimeoutMs / 1000}s），请重试`))
    void end()
  }, startupTimeoutMs)

  createInterface(child.stdout!).on('line', (line) => {
    const info = parseStartupLine(line)
    if (!info) return
    clearTimeout(limit)
    startedAt = Date.now()
    started.resolve(info)
  })
  createInterface(child.stderr!).on('line', (line) => {
    if (!line.trim()) return
    lines.push(line)
    if (lines.length > KEPT_LINES) lines.shift()
    onStderr?.(redactSecrets(lines.slice(-TOLD_LINES).join('\n')))
  })

  child.on('error', (error) => {
    if (child.pid) return
    clearTimeout(limit)
    started.reject(new Error(`zuv host 启动失败：${redactSecrets(error.message)}`))
    ended.resolve(undefined)
  })
  child.on('exit', async (code, signal) => {
    clearTimeout(limit)
    // What it said last may still be on its way; a command that it started can hold the stream open.
    await Promise.race([once(child, 'close'), wait(LAST_WORDS_MS)])
    const hint = summarizeStderr(lines)
    const suffix = hint && `，最近 stderr：${hint}`
    started.reject(
      new Error(
        isUnwanted ? 'zuv host 已停止' : `zuv host 异常退出 code=${code} signal=${signal}${suffix}`,
      ),
    )
    const lifetimeMs = startedAt ? Date.now() - startedAt : 0
    ended.resolve(isUnwanted ? undefined : { code, signal, lifetimeMs, hint })
  })

  async function end(): Promise<void> {
    isUnwanted = true
    child.kill('SIGTERM')
    const force = setTimeout(() => child.kill('SIGKILL'), KILL_TIMEOUT_MS)
    await ended.promise
    clearTimeout(force)
  }

  return { child, started: started.promise, ended: ended.promise, end }
}
