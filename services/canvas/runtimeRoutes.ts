import { Hono } from 'hono'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

interface Binding {
  sandbox_id: string
  corvale_session_id: string
  runtime_mode: string
}

/** Which agent session belongs to a canvas. */
export function canvasRuntimeRoutes({ dataDir }: ServiceContext) {
  const store = createStore<Record<string, Binding>>(dataDir, 'canvasSessions', {})
  const app = new Hono()
  app.get('/zobrin/canvas/v1/runtime', (c) => {
    const nothing = { sandbox_id: '', corvale_session_id: '', runtime_mode: '' }
    return c.json({ code: 0, msg: '', ...nothing, ...store.get()[c.req.query('canvas_id') ?? ''] })
  })
  app.post('/zobrin/canvas/v1/runtime/bind', async (c) => {
    const { canvas_id: id, sandbox_id, corvale_session_id, runtime_mode = '' } = await c.req.json()
    store.change((bindings) => {
      // The first mode of a canvas stays.
      const mode = bindings[id]?.runtime_mode || runtime_mode
      bindings[id] = { sandbox_id, corvale_session_id, runtime_mode: mode }
    })
    return c.json({ code: 0, msg: '' })
  })
  return app
}
