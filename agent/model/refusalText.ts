/** Why an endpoint refused a request: its status, and the sentence for people if there is one. */
export function refusalText(status: number, body: string): string {
  let reason = body
  try {
    const { error, message } = JSON.parse(body) as Record<string, any>
    reason = String(error?.message ?? message ?? body)
  } catch {
    // Gateways answer in plain text.
  }
  return `${status} ${reason.slice(0, 500)}`
}
