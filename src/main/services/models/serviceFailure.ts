import { isRecord } from '../../../shared/isRecord'

const SNIPPET_LENGTH = 160

const HINTS: Record<number, string> = {
  400: '请求参数不正确',
  401: 'API Key 无效或已过期',
  403: '没有访问权限（Key 权限不足或被 IP 限制）',
  404: '接口路径不存在，请检查 Base URL 是否正确',
  429: '请求过于频繁（已被限流）',
}

function describeStatus(status: number): string {
  const hint = HINTS[status] ?? (status >= 500 ? '模型服务端错误' : '模型发现请求失败')
  return `${hint}（HTTP ${status}）`
}

const isText = (value: unknown): value is string => typeof value === 'string'

/** The service's own words, where it wrapped them in JSON. */
function wordsIn(body: string): string {
  try {
    const answer: unknown = JSON.parse(body)
    if (!isRecord(answer)) return body
    const { error, message } = answer
    return [isRecord(error) && error.message, message, error].find(isText) ?? body
  } catch {
    return body
  }
}

/** What a user reads when a model service answers with a failure. */
export function describeServiceFailure(status: number, body: string): string {
  const words = wordsIn(body).replace(/\s+/g, ' ').trim().slice(0, SNIPPET_LENGTH)
  return describeStatus(status) + (words && `：${words}`)
}
