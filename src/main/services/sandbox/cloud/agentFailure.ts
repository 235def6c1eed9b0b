import { extractErrorText } from '../../../../shared/errors'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** The reason beside a general sentence such as "Internal error". */
function detailOf(data: unknown): string {
  if (!isRecord(data)) return typeof data === 'string' ? data.trim() : ''
  const { details, error } = data
  return extractErrorText(data) || detailOf(details) || detailOf(error)
}

export type AgentFailure = Error & { code?: unknown; data?: unknown }

/** What an agent says went wrong, as an error; some agents say it in plain text. */
export function agentFailure(given: unknown, fields: object = {}): AgentFailure {
  const { code, data } = isRecord(given) ? given : {}
  const message = extractErrorText(given)
  const detail = detailOf(data)
  const text = [message, message.includes(detail) ? '' : detail].filter(Boolean).join(': ')
  return Object.assign(
    new Error(text),
    code !== undefined && { code },
    data != null && { data },
    fields,
  )
}
