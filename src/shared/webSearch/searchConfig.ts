/** Where searches go, and in whose name. */
export interface SearchConfig {
  apiUrl: string
  token: string
}

const MAX_TOKEN_LENGTH = 8192

/** Undefined when nothing could be reached with it. An empty token is that of nobody. */
export function buildSearchConfig(input: Partial<SearchConfig>): SearchConfig | undefined {
  const apiUrl = (input.apiUrl ?? '').trim().replace(/\/+$/, '')
  const token = (input.token ?? '').trim()
  const isUsable =
    /^https?:\/\//i.test(apiUrl) && token.length <= MAX_TOKEN_LENGTH && !/[\r\n\0]/.test(token)
  return isUsable ? { apiUrl, token } : undefined
}
