import { Hono } from 'hono'
import { SEARCH_PATH } from '../../src/shared/webSearch'

interface FoundPage {
  url: string
  title?: string
  content?: string
  publishedDate?: string | null
}

const LIMIT_MS = 20_000

async function search(address: string, query: string): Promise<FoundPage[]> {
  const url = new URL('search', address.replace(/\/*$/, '/'))
  url.search = String(new URLSearchParams({ q: query, format: 'json' }))
  const response = await fetch(url, { signal: AbortSignal.timeout(LIMIT_MS) })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const { results } = (await response.json()) as { results?: FoundPage[] }
  return results ?? []
}

/** Web search for agents, by the SearXNG instance at the given address. */
export function searchRoutes(address: string | undefined) {
  const app = new Hono()
  app.post(`/zobrin${SEARCH_PATH}`, async (c) => {
    if (!address) return c.json({ code: 1, msg: '还没有设置搜索服务（SEARCH_URL）' })
    const { query, cnt } = await c.req.json<{ query: string; cnt: number }>()
    try {
      const pages = await search(address, query)
      const sources = pages.slice(0, cnt).map((page) => ({
        url: page.url,
        title: page.title ?? '',
        snippet: page.content ?? '',
        published_at: page.publishedDate ?? '',
      }))
      return c.json({ code: 0, data: { sources, truncated: pages.length > cnt } })
    } catch (error) {
      return c.json({ code: 1, msg: `搜索服务没有回答：${(error as Error).message}` })
    }
  })
  return app
}
