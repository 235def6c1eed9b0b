import type { Page } from 'puppeteer-core'
import type { NewCanvasNode } from '../../src/renderer/canvasData/records'
import type { Machine } from './launchProgram'

interface Board {
  /** So many notes and pictures, in place of the sample board. */
  cards?: number
  language?: 'zh' | 'en'
}

/** Lays out a canvas for whoever is signed in, and answers its id. */
export async function layOutCanvas(
  page: Page,
  { services }: Machine,
  board: Board = {},
): Promise<number> {
  const token = await page.evaluate(() => window.api.getAuthToken())
  const reply = await fetch(`${services.origin}/control/canvas`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ token, ...board }),
  })
  return ((await reply.json()) as { canvasId: number }).canvasId
}

/** Shows it as a link to it would, and waits until it can be worked on. */
export async function openCanvas(page: Page, canvasId: number): Promise<void> {
  await page.evaluate((id) => void (location.hash = `/canvas/${id}`), canvasId)
  const editor = await page.waitForSelector('.canvas-editor[data-ready=true]')
  // A test that holds it would keep the editor in memory.
  await editor!.dispose()
}

/** Changes canvases of whoever is signed in, as from another machine. */
export async function postToCanvases(
  page: Page,
  { services }: Machine,
  path: string,
  body: object,
): Promise<{ canvas: { id: string } }> {
  const authorization = await page.evaluate(() => window.api.getAuthToken())
  const headers = { 'content-type': 'application/json', authorization }
  const address = `${services.origin}/zobrin/canvas/v1/${path}`
  const reply = await fetch(address, { method: 'POST', headers, body: JSON.stringify(body) })
  return reply.json() as Promise<{ canvas: { id: string } }>
}

/** Makes a canvas with these cards, as the backend stores them. */
export async function createCanvas(
  page: Page,
  machine: Machine,
  nodes: NewCanvasNode[],
): Promise<number> {
  const { canvas } = await postToCanvases(page, machine, 'project/create', { title: 'Untitled' })
  const canvas_id = Number(canvas.id)
  await postToCanvases(page, machine, 'node/batch_create', { canvas_id, nodes })
  return canvas_id
}
