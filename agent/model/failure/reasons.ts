import { isRecord } from '../../../src/shared/isRecord'

/** The sentence for people in what an endpoint reports; empty when there is none. */
export function reasonIn(reported: unknown): string {
  if (typeof reported === 'string') return reported
  if (Array.isArray(reported)) return reasonIn(reported[0])
  if (!isRecord(reported)) return ''
  const { error, message, detail, msg, response, base_resp: base, status_msg: said } = reported
  const failed = reported.status_code ? said : undefined
  return [error, message, detail, msg, response, base, failed].map(reasonIn).find(Boolean) ?? ''
}

/** Gateways answer in plain text, or with a page whose title says it all. */
export const titleIn = (body: string): string =>
  /<title>\s*([^<]*?)\s*<\/title>/i.exec(body)?.[1] ?? ''

/** Why an endpoint refused a request: its sentence, or else all that it said, behind a status that tells of it. */
export function refusalText(status: number, body: string): string {
  let reason: string
  try {
    reason = reasonIn(JSON.parse(body))
  } catch {
    reason = titleIn(body)
  }
  if (status < 400 || reason.startsWith(String(status))) return reason || body
  return `${status} ${reason || body}`
}

/** A page where an answer should be: mostly the service's own, at an address that lacks its last part. */
export const pageReason = (body: string): string => {
  const title = titleIn(body)
  return `该地址返回的是网页${title && `「${title}」`}，请检查 Base URL`
}

/** Why a connection failed; what is thrown itself says little more than that it did. */
export function connectionReason(thrown: unknown): string {
  const { message, cause } = thrown as Error
  const { code, message: reason } = (cause ?? {}) as { code?: string; message?: string }
  if (reason === 'unexpected redirect') return '请求被转到了其他地址，请检查 Base URL'
  return reason || code || message
}

/** What the library reports of a refused request, or of an error inside an answer. */
export function failureText(reported: unknown): string {
  const { statusCode, responseBody, value } = (reported ?? {}) as {
    statusCode?: number
    responseBody?: string
    /** What came in place of a piece of the answer. */
    value?: unknown
  }
  // Errors inside an answer get a status too, but of the library's own making.
  if (statusCode && responseBody !== undefined) return refusalText(statusCode, responseBody)
  return reasonIn(value ?? reported) || '模型服务报告了错误'
}
