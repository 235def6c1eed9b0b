import { SESSION_NOT_BOUND_CODE } from '../../../../shared/session'

interface Fields {
  message?: string
  code?: unknown
  status?: unknown
  error?: { message?: string; code?: unknown }
  response?: { status?: unknown; data?: { code?: unknown } }
}

/** The agent no longer knows the connection that a request names. */
export function isConnectionLostError(error: unknown): boolean {
  const { message, code, status, error: nested, response } = (error ?? {}) as Fields
  if (`${message ?? ''}\n${nested?.message ?? ''}`.includes('Connection not found')) return true
  return (
    Number(response?.status ?? status) === 404 &&
    Number(response?.data?.code ?? code) === SESSION_NOT_BOUND_CODE
  )
}

export const rpcCodeOf = (error: unknown): unknown => {
  const { code, error: nested, response } = (error ?? {}) as Fields
  return code ?? nested?.code ?? response?.data?.code
}

/** The agent refused a request for its connection alone; a session that is gone is another matter. */
export const isUnknownConnection = (error: unknown) =>
  isConnectionLostError(error) && Number(rpcCodeOf(error)) !== SESSION_NOT_BOUND_CODE
