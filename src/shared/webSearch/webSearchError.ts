export type WebSearchCode = 'WEB_PROVIDER_ERROR' | 'WEB_PROVIDER_CREDENTIAL_MISSING' | 'WEB_ABORTED'

/** Its message is written for the user. */
export class WebSearchError extends Error {
  override name = 'WebSearchError'

  constructor(
    readonly code: WebSearchCode,
    message: string,
  ) {
    super(message)
  }
}

export const searchFailed = (message: string) => new WebSearchError('WEB_PROVIDER_ERROR', message)

export const notSignedIn = (message = '') =>
  new WebSearchError(
    'WEB_PROVIDER_CREDENTIAL_MISSING',
    message.trim() ? message : '请先登录后再使用联网搜索',
  )

const REFUSALS: Record<number, string> = {
  404: '联网搜索服务不可用（服务端尚未升级到支持该功能的版本），请稍后重试',
  429: '搜索过于频繁，请稍后重试',
}

/** What a refusal of the backend means to the user, who reads its own words only about the sign-in. */
export function mapBackendError(status: number, detail: string): WebSearchError {
  if (status === 401 || status === 403) return notSignedIn(detail)
  if (REFUSALS[status]) return searchFailed(REFUSALS[status])
  if (status < 400) return searchFailed('联网搜索请求失败，请稍后重试')
  if (detail.trim()) console.warn(`[web-search] 后端 HTTP ${status} 响应：${detail}`)
  return searchFailed('联网搜索服务不可用，请稍后重试')
}
