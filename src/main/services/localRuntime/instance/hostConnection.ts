import { codedError } from '../codedError'
import type { HostExit } from '../host/hostRun'
import { startZuvHost } from '../host/startZuvHost'
import type { ZuvHostHandle, ZuvHostOptions } from '../host/startZuvHost'
import type { ZuvStartupInfo } from '../host/startupLine'
import { openConnection } from './connection'
import type { Connection, ConnectionParts } from './connection'

interface HostConnectionOptions {
  host: Omit<ZuvHostOptions, 'onCrash' | 'onGiveUp' | 'onRestarted'>
  parts: Omit<ConnectionParts, 'onRefused'>
  /** Whatever the runtime was doing will not go on. */
  onLost(error: Error): void
  /** Nothing will come of this runtime any more; told once. */
  onFatalError(error: Error): void
}

const describeExit = ({ code, signal, hint }: HostExit) =>
  `zuv host 异常退出 code=${code} signal=${signal}${hint && `，最近 stderr：${hint}`}`

/** Runs the runtime and stays connected to it, also when it has to be started again. */
export function createHostConnection(options: HostConnectionOptions) {
  const { parts, onLost } = options
  const { log } = parts
  let host: ZuvHostHandle | undefined
  let current: Promise<Connection> = Promise.reject(new Error('zuv 运行时尚未启动'))
  current.catch(() => {})
  let isOver = false

  function fail(error: Error): void {
    if (isOver) return
    isOver = true
    options.onFatalError(error)
  }

  async function open(info: ZuvStartupInfo): Promise<Connection> {
    // Whoever waits for the runtime may ask a model that needs its key.
    await host?.syncCredentials()
    const connection = await openConnection(info, { ...parts, onRefused: fail })
    log(`[host] connected origin=${info.origin}`)
    return connection
  }

  const closeCurrent = () => current.then((connection) => connection.close()).catch(() => {})

  /** Requests that come now wait for the next process. */
  function recover(startup: Promise<ZuvStartupInfo>): void {
    const next = startup.then(open)
    current = next
    next.catch((error: Error) => current === next && fail(error))
  }

  function onCrash(exit: HostExit): void {
    const text = describeExit(exit)
    log(`${text}，将自动重启（重启后旧 cookie 失效）`)
    void closeCurrent()
    recover(host!.startup)
    onLost(codedError('HOST_EXIT', text))
  }

  async function close(): Promise<void> {
    isOver = true
    void closeCurrent()
    onLost(new Error('zuv host 已停止'))
    await host?.stop()
  }

  return {
    /** Of the runtime that runs, or else of the next one. */
    current: () => current,
    async start(): Promise<void> {
      // Its user left while its home was being prepared.
      if (isOver) throw new Error('zuv host 已停止')
      host = startZuvHost({
        ...options.host,
        onCrash,
        onRestarted: ({ origin }) => log(`host 已自动重启（origin=${origin}），正在重建连接`),
        onGiveUp({ attempts, reason, retryAfterMs }) {
          log(`[host-giveup] 连续 ${attempts} 次启动失败，暂停 ${retryAfterMs / 1000}s：${reason}`)
          fail(new Error(`zuv host 连续启动失败，已暂停自动重启：${reason}`))
        },
      })
      try {
        const info = await host.startup
        current = open(info)
        await current
      } catch (error) {
        await close()
        throw error
      }
    },
    syncCredentials: async () => host?.syncCredentials(),
    syncSearchConfig: async () => host?.syncSearchConfig(),
    close,
  }
}
