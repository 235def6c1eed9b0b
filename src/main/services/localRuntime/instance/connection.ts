import type {
  ControlItem,
  FollowItem,
  InteractionItem,
  ServerFrame,
} from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import { codedError } from '../codedError'
import { deferred } from '../deferred'
import type { Deferred } from '../deferred'
import type { ZuvStartupInfo } from '../host/startupLine'
import type { ZuvInteractions } from '../interactions/zuvInteractions'
import type { SessionRegistry } from '../sessions/sessionRegistry'
import type { TurnActivity } from '../sessions/turnActivity'
import type { ZuvAddress } from '../wire/callZuvRpc'
import { performHandshake } from '../wire/handshake'
import { createZuvMux } from '../wire/zuvMux'
import { within } from '../within'

const CONNECT_TIMEOUT_MS = 10_000

type StreamFailure = Extract<ServerFrame, { type: 'error' }>['error']

export interface ConnectionParts {
  registry: SessionRegistry
  interactions: ZuvInteractions
  activity: TurnActivity
  log(line: string): void
  /** The runtime no longer knows this program. */
  onRefused(error: Error): void
}

export interface Connection extends ZuvAddress {
  /** Resolves once the session's past has been read; at once for one that is followed already. */
  follow(sessionId: string, isPastWanted: boolean): Promise<void>
  unfollow(sessionId: string): void
  close(): void
}

const streamOf = (sessionId: string) => `follow:${sessionId}`

/** Everything that one run of the runtime is heard and asked by. */
export async function openConnection(
  info: ZuvStartupInfo,
  { registry, interactions, activity, log, onRefused }: ConnectionParts,
): Promise<Connection> {
  const { origin } = info
  const { cookie } = await performHandshake(info)
  const followed = new Map<string, Deferred>()

  const mux = createZuvMux({
    origin,
    cookie,
    onReconnectError(error) {
      log(`mux 重连失败：${error.message}`)
      if (/401|unauthor/i.test(error.message))
        onRefused(new Error(`zuv mux 认证失效（host 可能已重启）：${error.message}`))
    },
  })

  const listen = <Item>(endpoint: string, take: (item: Item) => void) => ({
    onFrame(item: unknown): void {
      try {
        take(item as Item)
      } catch (error) {
        log(`${endpoint} 帧处理失败：${messageOf(error)}`)
      }
    },
    onError: (error: unknown) => log(`${endpoint} stream error: ${JSON.stringify(error)}`),
  })

  function openStream(sessionId: string, isPastWanted: boolean): Promise<void> {
    const opened = deferred()
    followed.set(sessionId, opened)
    registry.openFollow(sessionId, isPastWanted)
    const request = { address: { kind: 'session', sessionId }, assistantStream: true }
    const handler = listen('session/follow', (item: FollowItem) => {
      activity.hear(sessionId, item)
      const isWhole = registry.handleFollowItem(sessionId, item)
      if (item.type === 'snapshot') opened.resolve()
      if (isWhole) return
      log(`[follow✗] session=${sessionId} 流不连续，重新打开`)
      void openStream(sessionId, false)
    })
    const onError = (error: StreamFailure) => {
      handler.onError(error)
      followed.delete(sessionId)
      opened.reject(codedError(error.code, error.message))
    }
    mux.openStream(streamOf(sessionId), 'session/follow', { request }, { ...handler, onError })
    return opened.promise
  }

  try {
    await within(mux.connect(), CONNECT_TIMEOUT_MS, () => new Error('zuv host 没有接受事件连接'))
  } catch (error) {
    mux.close()
    throw error
  }
  const control = listen<ControlItem>('session/control', registry.handleControlItem)
  mux.openStream('control', 'session/control', {}, control)
  mux.openStream(
    'events',
    '$events',
    {},
    listen<InteractionItem>('$events', interactions.handleItem),
  )

  return {
    origin,
    cookie,
    follow(sessionId, isPastWanted) {
      const known = followed.get(sessionId)
      return known && !isPastWanted ? known.promise : openStream(sessionId, isPastWanted)
    },
    unfollow(sessionId) {
      mux.closeStream(streamOf(sessionId))
      registry.closeFollow(sessionId)
      followed.delete(sessionId)
    },
    close() {
      mux.close()
      for (const opened of followed.values()) opened.reject(new Error('zuv host 的连接已关闭'))
    },
  }
}
