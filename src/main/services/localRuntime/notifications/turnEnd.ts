/*
 * Turns the reason a turn ended with into notifications for the page. Any kind but 'error' gives a
 * single end notification, while an error gives its message first and then an end whose stop
 * reason is 'error'.
 */
import type { SessionEvent } from '../../../../shared/localRuntime'
import type { SessionNotification } from '../../../../shared/session'

/** A turn that was cut short for one of these reasons says so. */
const TOLD_REASONS = ['max_tokens', 'max_turn_requests', 'refusal']

const mapStopReason = (kind: string) => {
  const reason = kind.replaceAll('-', '_')
  // Hyphens go first so that both spellings match: 'max-tokens' becomes 'max_tokens' and is told.
  // A kind outside the list ends as a plain 'end_turn'.
  return TOLD_REASONS.includes(reason) ? reason : 'end_turn'
}

const end = (stopReason: string): SessionNotification => ({
  update: { sessionUpdate: '__spindrel_session_end_turn', stopReason },
})

function messageOf({ failure, error }: SessionEvent<'turn/end'>['data']['reason']): string {
  // `failure` wins over `error`, and either may be a bare string or an object. A blank message
  // falls back to the code, and without a code to the general text.
  const cause = failure ?? error
  if (typeof cause === 'string') return cause.trim() || '运行时错误'
  const code = String(cause?.code ?? cause?.status ?? '').trim()
  return cause?.message?.trim() || (code ? `运行时错误（code: ${code}）` : '运行时错误')
}

/** A failure comes first, since only its text explains the end. */
export function turnEndNotifications({
  reason,
}: SessionEvent<'turn/end'>['data']): SessionNotification[] {
  if (reason.kind !== 'error') return [end(mapStopReason(reason.kind))]
  const message = messageOf(reason)
  const trouble = typeof reason.failure === 'object' ? reason.failure.trouble : undefined
  const failure: SessionNotification = {
    update: { sessionUpdate: 'session_info_update', status: 'error' },
    _meta: { 'spindrel-ext': { status: 'error', message, trouble } },
  }
  return [failure, end('error')]
}
