const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** The sentence for people in what an endpoint reports; empty when there is none. */
export function reasonIn(reported: unknown): string {
  if (typeof reported === 'string') return reported
  if (!isRecord(reported)) return ''
  const { error, message, detail } = reported
  return reasonIn(error) || reasonIn(message) || reasonIn(detail)
}

/** Why an endpoint refused a request: its status and its sentence, or else all that it said. */
export function refusalText(status: number, body: string): string {
  let reason = ''
  try {
    reason = reasonIn(JSON.parse(body))
  } catch {
    // Gateways answer in plain text.
  }
  return `${status} ${(reason || body).slice(0, 500)}`
}

/** Why a connection failed; what is thrown itself says little more than that it did. */
export function connectionReason(thrown: unknown): string {
  const { message, cause } = thrown as Error
  const { code, message: reason } = (cause ?? {}) as { code?: string; message?: string }
  return reason || code || message
}
