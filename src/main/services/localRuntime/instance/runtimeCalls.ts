import { setTimeout as wait } from 'node:timers/promises'
import type { ZuvCalls } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import { codeOf } from '../codedError'
import type { CallRpc } from '../sessions/zuvSession'
import { callZuvRpc } from '../wire/callZuvRpc'
import type { ZuvAddress } from '../wire/callZuvRpc'

/** The end of a process is heard a moment after its connections broke. */
export const LOSS_NOTICE_MS = 250
const PROMPT_TIMEOUT_MS = 120_000
const BRIEF_LENGTH = 320

/** What is logged of a request: never a picture. */
function briefRpcArgs(args: object): string {
  const { content } = ((args as { request?: object }).request ?? {}) as { content?: unknown }
  if (Array.isArray(content) && content.some(({ type }) => type === 'image'))
    return `[${content.length} parts, inline image]`
  return JSON.stringify(args).slice(0, BRIEF_LENGTH)
}

const isTraced = (method: string) => method.startsWith('session/') || method === '$events/result'

/** A message that broke off may have arrived, so it is not for this to send it again. */
const mayRepeat = (method: string, error: unknown) =>
  codeOf(error) === 'RPC_UNREACHABLE' && method !== 'session/prompt'

/** Nobody was there to hear the request. */
export const wasRefused = (error: unknown): boolean =>
  error instanceof Error && (codeOf(error) === 'ECONNREFUSED' || wasRefused(error.cause))

/** Requests to whichever runtime runs; the answered address is that of the next when there is none. */
export function createRuntimeCalls(
  address: () => Promise<ZuvAddress>,
  log: (line: string) => void,
): CallRpc {
  async function call(method: string, args: object): Promise<unknown> {
    const at = await address()
    const started = performance.now()
    const took = () => `${Math.round(performance.now() - started)}ms`
    if (isTraced(method)) log(`[rpc→] ${method} ${briefRpcArgs(args)}`)
    try {
      const limit = method === 'session/prompt' ? PROMPT_TIMEOUT_MS : undefined
      const value = await callZuvRpc(at, method, args, limit)
      if (isTraced(method)) log(`[rpc←] ${method} ok ${took()}`)
      return value
    } catch (error) {
      log(`[rpc✗] ${method} ${took()} ${messageOf(error)}`)
      throw error
    }
  }

  return async <Name extends keyof ZuvCalls>(method: Name, args: ZuvCalls[Name]['args']) => {
    try {
      return (await call(method, args)) as ZuvCalls[Name]['value']
    } catch (error) {
      if (!mayRepeat(method, error)) throw error
      log(`[rpc↺] ${method} 本地服务不可达，等待恢复后自动重试`)
      await wait(LOSS_NOTICE_MS)
      return (await call(method, args)) as ZuvCalls[Name]['value']
    }
  }
}
