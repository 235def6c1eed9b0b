import { isRecord } from './isRecord'
import { messageOf } from './messageOf'

/** A failure that travels as an ordinary reply, since a failed request keeps neither name nor code. */
export interface IpcErrorEnvelope {
  __ipcError: { name: string; message: string; code?: string }
}

/** Numeric codes are the agent's own and stay inside the host. */
export function errorCodeOf(error: unknown): string | undefined {
  const code = (error as { code?: unknown } | null | undefined)?.code
  return typeof code === 'string' && code !== '' ? code : undefined
}

export function toIpcErrorEnvelope(error: unknown): IpcErrorEnvelope {
  const code = errorCodeOf(error)
  const name = (error instanceof Error && error.name) || 'Error'
  return { __ipcError: { name, message: messageOf(error), ...(code && { code }) } }
}

function isIpcErrorEnvelope(value: unknown): value is IpcErrorEnvelope {
  if (!isRecord(value)) return false
  const inner = value.__ipcError as Record<string, unknown> | null | undefined
  return typeof inner?.name === 'string' && typeof inner.message === 'string'
}

export function unwrapIpcResult<T>(value: T | IpcErrorEnvelope): T {
  if (!isIpcErrorEnvelope(value)) return value
  const { name, message, code } = value.__ipcError
  throw Object.assign(new Error(message), { name, ...(code && { code }) })
}
