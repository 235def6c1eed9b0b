import { CHAT_TEXT_EVENT_BY_ROLE, createStartTiming } from '../../shared/reporting'
import type { BusinessEventPayload, ErrorReportPayload } from '../../shared/reporting'

interface ChatTextPayload {
  role: string
  text: string
  [field: string]: unknown
}

/** Nothing waits for a report, and none may fail its caller. */
const forget = (send: () => Promise<void>) => void (async () => send())().catch(() => {})

export function reportBusiness(payload: BusinessEventPayload): void {
  if (payload?.name) forget(() => window.api.sandbox.reportBusiness(payload))
}

/** Sends the raw text: the host masks and cuts it. */
export function reportChatText({ role, ...fields }: ChatTextPayload): void {
  const name = CHAT_TEXT_EVENT_BY_ROLE[role]
  if (name && fields.text?.trim()) reportBusiness({ ...fields, name })
}

export const startTiming = createStartTiming(reportBusiness)

export function reportError(payload: ErrorReportPayload): void {
  if (payload?.category && payload.message) forget(() => window.api.sandbox.reportError(payload))
}
