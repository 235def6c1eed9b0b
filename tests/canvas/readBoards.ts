/*
 * Asks the backend from inside the page, with the address and token that window.api gives, so the
 * result belongs to the account signed in there and not to what is on screen.
 */
import type { Page } from 'puppeteer-core'
import type { CanvasDetail, CanvasProject } from '../../src/renderer/canvasData/records'

/** What the signed-in user's canvases hold, the newest first, as the backend has them. */
export const readBoards = (page: Page) =>
  page.evaluate(async () => {
    const { apiUrl } = await window.api.getAppConfig()
    const headers = { Authorization: await window.api.getAuthToken() }
    const get = async <T>(path: string) =>
      (await window.api.httpRequest({ url: `${apiUrl}/canvas/v1/${path}`, headers })).data as T
    // Reads one page of twenty, so counts are exact only up to that many canvases.
    const { list } = await get<{ list: CanvasProject[] }>('project/list?page=1&page_size=20')
    // Promise.all keeps the order of the list, whichever canvas answers first.
    return Promise.all(
      list.map(async ({ id, title, thumbnail_url: cover }) => {
        const { nodes, edges } = await get<CanvasDetail>(`canvas/get?canvas_id=${id}`)
        const texts = nodes.map((node) => node.content || node.title || '')
        const pictures = nodes.map((node) => node.image_url).filter(Boolean)
        return { id: Number(id), title, cover, texts, pictures, edgeCount: edges.length, nodes }
      }),
    )
  })

export type Board = Awaited<ReturnType<typeof readBoards>>[number]
