import type { HttpResponse } from '../../../shared/http'
import { hostLog } from '../log/hostLog'
import { forLog } from './secretMasking'

const SIGN_IN_EXPIRED = '登录已过期，请重新登录'

const parseJson = (text: string): { value: unknown } | undefined => {
  try {
    return { value: JSON.parse(text) }
  } catch {
    return undefined
  }
}

/** JSON when it is declared or looks like it, else the text. */
export function readReply(
  status: number,
  contentType: string,
  text: string,
  tag: string,
): HttpResponse {
  const looksLikeJson = contentType.includes('application/json') || /^[{[]/.test(text)
  const json = looksLikeJson ? parseJson(text) : undefined
  if (json)
    return status === 401 ? { status, error: SIGN_IN_EXPIRED } : { status, data: json.value }
  if (status === 401 || text.includes('UNAUTHENTICATED')) {
    hostLog.error(`${tag} ✘ 非 JSON 响应 status=${status} body=${forLog(text, 200)}`)
    return { status: 401, error: SIGN_IN_EXPIRED }
  }
  return { status, data: text }
}
