/*
 * Sends a search to the backend and turns the answer, or whatever went wrong, into a result or an
 * error for the user. A search first settles the configuration, then posts the query under a time
 * limit, then checks the status before it reads the body as a result. The provider keeps no state
 * between searches.
 */
import type { SearchConfig } from './searchConfig'
import { mapBackendError, notSignedIn, searchFailed, WebSearchError } from './webSearchError'
import { pickCnt, toWebSearchResult } from './webSearchResult'
import type { WebSearchResult } from './webSearchResult'

export const WEB_SEARCH_PROVIDER_ID = 'corvale-ostrim'
export const WEB_SEARCH_PLUGIN_ID = 'corvale-web-search'
export const SEARCH_PATH = '/quenloft/v1/search/web'
const SEARCH_TIMEOUT_MS = 55_000

export interface WebSearchRequest {
  query: string
  maxResults?: number
}

export interface SearchProviderDeps {
  /**
   * Called anew for each search, so a later sign-in takes effect without another provider.
   */
  getConfig(): SearchConfig | undefined
  /** Asks for a configuration that may have come since. */
  refreshConfig?(): Promise<unknown>
  fetch?: typeof fetch
  timeoutMs?: number
}

async function readJson(response: Response): Promise<unknown> {
  try {
    return await response.json()
  } catch {
    throw searchFailed('联网搜索返回内容异常，请稍后重试')
  }
}

async function detailIn(response: Response): Promise<string> {
  // A body that is no JSON gives '', so a bad answer never hides the status that came with it.
  const body = (await response.json().catch(() => undefined)) as { msg?: unknown } | undefined
  return typeof body?.msg === 'string' ? body.msg : ''
}

/** Searches the web through the backend, in the name of whoever is signed in. */
export function createOstrimSearchProvider(deps: SearchProviderDeps) {
  const { getConfig, refreshConfig, timeoutMs = SEARCH_TIMEOUT_MS } = deps

  async function usableConfig(): Promise<SearchConfig> {
    // A failed refresh is swallowed: the checks below then name what is missing, the address
    // before the token.
    if (!getConfig()?.token) await refreshConfig?.().catch(() => {})
    const config = getConfig()
    if (!config?.apiUrl) throw searchFailed('联网搜索未配置，请检查客户端安装完整性')
    if (!config.token) throw notSignedIn()
    return config
  }

  async function post({ apiUrl, token }: SearchConfig, body: object, signal?: AbortSignal) {
    // A controller of its own, so that its signal tells a timeout from a cancellation by the
    // caller.
    const limit = new AbortController()
    const timer = setTimeout(() => limit.abort(), timeoutMs)
    try {
      // The `await` matters: without it `finally` would stop the timer at once, and `catch` would
      // miss a rejected request.
      return await (deps.fetch ?? fetch)(`${apiUrl.replace(/\/+$/, '')}${SEARCH_PATH}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', Authorization: token },
        body: JSON.stringify(body),
        signal: signal ? AbortSignal.any([signal, limit.signal]) : limit.signal,
      })
    } catch (error) {
      const { name } = error as Error
      // When both signals have fired, the time limit wins over the cancellation.
      const isLate = limit.signal.aborted
      if (!isLate && (signal?.aborted || name === 'AbortError'))
        throw new WebSearchError('WEB_ABORTED', '联网搜索已取消')
      if (isLate || name === 'TimeoutError') throw searchFailed('联网搜索超时，请稍后重试')
      throw searchFailed('联网搜索请求失败，请稍后重试')
    } finally {
      clearTimeout(timer)
    }
  }

  return {
    id: WEB_SEARCH_PROVIDER_ID,
    available: true,
    async search(
      { query, maxResults }: WebSearchRequest,
      signal?: AbortSignal,
    ): Promise<WebSearchResult> {
      const config = await usableConfig()
      const response = await post(config, { query, cnt: pickCnt(maxResults) }, signal)
      if (!response.ok) throw mapBackendError(response.status, await detailIn(response))
      return toWebSearchResult(await readJson(response), maxResults)
    },
  }
}

export type SearchProvider = ReturnType<typeof createOstrimSearchProvider>
