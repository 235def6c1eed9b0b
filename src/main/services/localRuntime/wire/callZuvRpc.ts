import { randomUUID } from 'node:crypto'
import type { RpcRequest } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import { codedError } from '../codedError'

const RPC_TIMEOUT_MS = 30_000
const SHOWN_BODY = 200

/** How a runtime is reached once its door has opened. */
export interface ZuvAddress {
  origin: string
  cookie: string
}

const isRecord = (value: unknown): value is Record<string, any> =>
  typeof value === 'object' && value !== null

/** The runtime's value, or its own failure. */
function unwrapRpcResponse(answer: unknown, method: string): unknown {
  if (!isRecord(answer)) throw codedError('RPC_BAD_RESPONSE', `RPC ${method} 响应不是对象`)
  const result = answer.result ?? answer
  if (!isRecord(result)) throw codedError('RPC_BAD_RESPONSE', `RPC ${method} 响应缺少 result 信封`)
  if (result.ok === true) return result.value
  const { code = 'RPC_ERROR', message = `RPC ${method} 返回 ok=false` } = result.error ?? {}
  throw codedError(code, message)
}

/** Asks the runtime for something. A request that takes too long fails without a code. */
export async function callZuvRpc(
  { origin, cookie }: ZuvAddress,
  method: string,
  args: object = {},
  timeoutMs = RPC_TIMEOUT_MS,
): Promise<unknown> {
  const signal = AbortSignal.timeout(timeoutMs)
  const request: RpcRequest = {
    type: 'client-request',
    rpcId: randomUUID(),
    method,
    payload: { args },
  }
  let status: number
  let text: string
  try {
    const response = await fetch(`${origin}/api/${method}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', cookie, origin },
      body: JSON.stringify(request),
      signal,
    })
    status = response.status
    text = await response.text()
  } catch (error) {
    if (signal.aborted) throw error
    throw codedError('RPC_UNREACHABLE', `RPC ${method} 请求失败：${messageOf(error)}`, error)
  }
  return unwrapRpcResponse(parse(text, method, status), method)
}

function parse(text: string, method: string, status: number): unknown {
  try {
    return JSON.parse(text)
  } catch {
    const shown = text.slice(0, SHOWN_BODY)
    throw codedError('RPC_BAD_RESPONSE', `RPC ${method} 返回非 JSON（status=${status}）：${shown}`)
  }
}
