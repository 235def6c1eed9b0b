/*
 * Answers a search by passing the query to `searchWeb` and shaping the pages it returns; a failed
 * search comes back as `code: 1` in an ordinary reply, not as an HTTP error.
 */
import { Hono } from 'hono'
import { SEARCH_PATH } from '../../src/shared/webSearch'
import type { ServiceContext } from '../context'
import { searchWeb } from '../searchWeb'

/** Web search for agents on users' machines. */
export function searchRoutes({ searchUrl }: ServiceContext) {
  const app = new Hono()
  app.post(`/zobrin${SEARCH_PATH}`, async (c) => {
    if (!searchUrl) return c.json({ code: 1, msg: '还没有设置搜索服务（SEARCH_URL）' })
    const { query, cnt } = await c.req.json<{ query: string; cnt: number }>()
    try {
      const pages = await searchWeb(searchUrl, query)
      const sources = pages
        .slice(0, cnt)
        .map(({ publishedAt, ...page }) => ({ ...page, published_at: publishedAt }))
      // `truncated` counts the pages before the cut: 5 pages with `cnt` 3 give three sources and
      // true.
      return c.json({ code: 0, data: { sources, truncated: pages.length > cnt } })
    } catch (error) {
      return c.json({ code: 1, msg: `搜索服务没有回答：${(error as Error).message}` })
    }
  })
  return app
}
