/*
 * Turns named business events into client events for the reporter. Chat text events take their own
 * path, which sends the text through the masking helpers and reports at level info. Other events
 * get a level from the payload and a size cap on their extra fields. Both paths share one map of
 * dedupe keys, so a key recorded on one path also holds back an event on the other.
 */
import { CHAT_TEXT_EVENT_BY_ROLE } from '../../../shared/reporting'
import type { BusinessEventPayload, ReportLevel } from '../../../shared/reporting'
import { capExtSize, pruneEmpty, withoutMeta } from './extraFields'
import { sanitizeAndTruncate, stripLocalPaths } from './masking'
import { quietly } from './quietly'
import { reportClientEvent } from './reporter'

const CHAT_TEXT_MAX_LENGTH = 8_192
const DEDUPE_TTL_MS = 60_000
const DEDUPE_MAX_KEYS = 500

const LEVELS = ['error', 'warn', 'info']
const LEVEL_BY_STATUS: Record<string, ReportLevel> = {
  fail: 'error',
  error: 'error',
  timeout: 'error',
  cancel: 'warn',
  cancelled: 'warn',
}

const firstReports = new Map<string, number>()

/**
 * A repeat doesn't renew the stored time: with one key at 0 s, 30 s and 61 s, the events at 0 s
 * and 61 s go out. Without a non-empty string key, nothing counts as a duplicate.
 */
function isDuplicate(key: unknown): boolean {
  if (typeof key !== 'string' || !key) return false
  const now = performance.now()
  // Old keys are swept out once the map holds more than 500, so smaller maps cost no scan.
  // Deleting from a Map during its own iteration is well defined.
  if (firstReports.size > DEDUPE_MAX_KEYS)
    for (const [old, time] of firstReports) if (now - time > DEDUPE_TTL_MS) firstReports.delete(old)
  const first = firstReports.get(key)
  if (first !== undefined && now - first < DEDUPE_TTL_MS) return true
  firstReports.set(key, now)
  return false
}

function resolveEventLevel(payload: BusinessEventPayload): ReportLevel {
  const given = payload.level ?? payload.log_level
  // An unknown level falls through to the status: 'Timeout' is lowercased and gives 'error', while
  // a missing or unlisted status gives 'info'.
  if (given && LEVELS.includes(given)) return given
  return LEVEL_BY_STATUS[String(payload.status ?? '').toLowerCase()] ?? 'info'
}

const reportChatText = quietly((payload: BusinessEventPayload) => {
  const text = typeof payload.text === 'string' ? payload.text : ''
  // The blank check runs first, so an event without text doesn't use up its dedupe key.
  if (!text.trim() || isDuplicate(payload._dedupe_key)) return
  // The length and the truncated flag describe the raw text, before paths are stripped: 9,000
  // characters give text_len 9000 and truncated true.
  const ext = pruneEmpty({
    text: sanitizeAndTruncate(stripLocalPaths(text), CHAT_TEXT_MAX_LENGTH),
    text_len: text.length,
    truncated: text.length > CHAT_TEXT_MAX_LENGTH,
    ...withoutMeta(payload, 'text'),
  })
  reportClientEvent({ level: 'info', module: 'business', message: payload.name, ext })
})

export const reportBusiness = quietly((payload: BusinessEventPayload) => {
  if (!payload?.name) return
  // This must come before the duplicate check: reportChatText checks the key itself, and a key
  // recorded here would make it drop the event.
  if (Object.values(CHAT_TEXT_EVENT_BY_ROLE).includes(payload.name)) return reportChatText(payload)
  if (isDuplicate(payload._dedupe_key)) return
  const level = resolveEventLevel(payload)
  const ext = capExtSize(pruneEmpty(withoutMeta(payload)))
  reportClientEvent({ level, module: 'business', message: payload.name, ext })
})

export const reportSandboxTaskResult = (payload: Record<string, unknown>) =>
  reportBusiness({ name: 'sandbox_task_result', ...payload })
