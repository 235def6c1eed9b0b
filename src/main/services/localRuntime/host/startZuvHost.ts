import { setTimeout as wait } from 'node:timers/promises'
import { deferred } from '../deferred'
import { createZuvCredentialBridge, createZuvSearchBridge } from './bridges'
import type { CredentialSource, SearchConfigSource } from './bridges'
import type { ChildBridge } from './childBridge'
import { removeHostPidRecord, writeHostPidRecord } from './hostPid'
import { runHost } from './hostRun'
import type { HostExit, HostRun } from './hostRun'
import { buildZuvSpawnArgs, buildZuvSpawnEnv } from './spawnOptions'
import { HOST_STARTUP_COOLDOWN_MS, startBreaker } from './startBreaker'
import type { ZuvStartupInfo } from './startupLine'

/** The first start compiles everything. */
const HOST_STARTUP_TIMEOUT_FIRST_MS = 180_000
const HOST_STARTUP_TIMEOUT_MS = 60_000
const LONGEST_PAUSE_MS = 8_000

export interface ZuvHostOptions {
  entry: string
  nodeBinary: string
  deployPatch: string
  permissionMode: string
  home: string
  agentsHome: string
  baseEnv?: NodeJS.ProcessEnv
  credentialSnapshot?: CredentialSource
  searchConfigSnapshot?: SearchConfigSource
  onStderr?: (summary: string) => void
  /** It will be started again, with another address. */
  onCrash?: (exit: HostExit) => void
  onRestarted?: (info: ZuvStartupInfo) => void
  onGiveUp?: (outcome: { attempts: number; reason: string; retryAfterMs: number }) => void
}

export interface ZuvHostHandle {
  /** Of the process that runs, or else of the next one. */
  readonly startup: Promise<ZuvStartupInfo>
  isRunning(): boolean
  stop(): Promise<void>
  syncCredentials(): Promise<void>
  syncSearchConfig(): Promise<void>
}

let hasSpawned = false

function startupTimeout(): number {
  const limit = hasSpawned ? HOST_STARTUP_TIMEOUT_MS : HOST_STARTUP_TIMEOUT_FIRST_MS
  hasSpawned = true
  return limit
}

/** Runs the agent runtime, and runs it again when it ends by itself. */
export function startZuvHost(options: ZuvHostOptions): ZuvHostHandle {
  const { entry, nodeBinary, home, onStderr, onCrash, onRestarted, onGiveUp } = options
  const args = buildZuvSpawnArgs(entry, options.deployPatch)
  const { baseEnv = process.env, agentsHome, permissionMode } = options
  const env = buildZuvSpawnEnv(baseEnv, home, agentsHome, permissionMode)
  const breaker = startBreaker(home)
  const stopped = new AbortController()
  let startup = deferred<ZuvStartupInfo>()
  let run: HostRun | undefined
  let credentials: ChildBridge | undefined
  let search: ChildBridge | undefined

  function launch(): HostRun {
    breaker.assertClosed()
    const launched = runHost({
      nodeBinary,
      args,
      env,
      startupTimeoutMs: startupTimeout(),
      onStderr,
    })
    const { child } = launched
    if (child.pid) writeHostPidRecord(home, child.pid, entry)
    const { credentialSnapshot, searchConfigSnapshot } = options
    credentials = credentialSnapshot && createZuvCredentialBridge(child, credentialSnapshot)
    search = searchConfigSnapshot && createZuvSearchBridge(child, searchConfigSnapshot)
    return launched
  }

  async function keepRunning(): Promise<void> {
    let crashes = 0
    let hasStarted = false
    while (!stopped.signal.aborted) {
      run = launch()
      void run.started.then((info) => {
        crashes = 0
        startup.resolve(info)
        if (hasStarted) onRestarted?.(info)
        hasStarted = true
      }, startup.reject)
      const exit = await run.ended
      removeHostPidRecord(home, run.child.pid)
      if (!exit) return
      const { code, signal, hint, lifetimeMs } = exit
      console.warn(`[zuv-host] host 异常退出 code=${code} signal=${signal}，最近 stderr:\n${hint}`)
      // Whoever asks from now on waits for the next process.
      startup = deferred()
      onCrash?.(exit)
      const attempts = breaker.countExit(lifetimeMs, hint)
      if (attempts) {
        const reason = hint || `exit code=${code}`
        onGiveUp?.({ attempts, reason, retryAfterMs: HOST_STARTUP_COOLDOWN_MS })
        return breaker.assertClosed()
      }
      const pause = Math.min(1000 * 2 ** crashes++, LONGEST_PAUSE_MS)
      await wait(pause, undefined, { signal: stopped.signal }).catch(() => {})
    }
  }
  keepRunning().catch((error: Error) => startup.reject(error))

  return {
    get startup() {
      return startup.promise
    },
    isRunning: () => run?.child.exitCode === null && run.child.signalCode === null,
    async stop() {
      stopped.abort()
      startup.reject(new Error('zuv host 已停止'))
      await run?.end()
    },
    syncCredentials: async () => void (await credentials?.sync()),
    syncSearchConfig: async () => void (await search?.sync()),
  }
}
