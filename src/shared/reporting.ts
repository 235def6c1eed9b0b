export type ReportLevel = 'info' | 'warn' | 'error'

/** A business event: a snake-case name and flat fields. */
export interface BusinessEventPayload {
  name: string
  level?: ReportLevel
  log_level?: ReportLevel
  status?: string
  /** A second event with the same key within a minute is dropped. */
  _dedupe_key?: string
  duration_ms?: number
  [field: string]: unknown
}

export interface ErrorReportPayload {
  category: string
  message: string
  stack?: string
  log_level?: string
  [field: string]: unknown
}

/** Summary of one request of the host's HTTP client. */
export interface RequestReportPayload {
  method: string
  url: string
  status?: number
  duration_ms: number
  requestId: string
  label: string
  error?: string
}

export interface TimingHandle {
  startedAt: number
  elapsed(): number
  end(name: string, extra?: Record<string, unknown>): void
}

/** Events that carry what was said; the host masks and cuts them apart from the others. */
export const CHAT_TEXT_EVENT_BY_ROLE: Record<string, string | undefined> = {
  user: 'chat_user_text',
  assistant: 'chat_assistant_text',
}

export function createStartTiming(report: (event: BusinessEventPayload) => void) {
  return (): TimingHandle => {
    const startedAt = Date.now()
    const elapsed = () => Date.now() - startedAt
    return {
      startedAt,
      elapsed,
      end: (name, extra) => report({ name, duration_ms: elapsed(), ...extra }),
    }
  }
}
