import { Hono } from 'hono'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

interface Binding {
  sandbox_id: string
  session_id: string
  runtime_mode: string
}

interface BindingData {
  topics: Record<string, Record<string, Binding>>
  canvases: Record<string, Binding>
}

/** Where the sessions of topics and canvases are. */
export function bindingRoutes({ dataDir }: ServiceContext) {
  const store = createStore<BindingData>(dataDir, 'bindings', { topics: {}, canvases: {} })
  const app = new Hono()

  app.post('/zobrin/quenloft/v1/topic/cloud-agent/set-session', async (c) => {
    const { topic_id: topic, feature_type: feature, ...binding } = await c.req.json()
    store.change(({ topics }) => ((topics[topic] ??= {})[feature] = binding))
    return c.json({ code: 0, data: {} })
  })
  app.get('/zobrin/quenloft/v1/topic/cloud-agent/get-session', (c) => {
    const features = store.get().topics[c.req.query('topic_id') ?? ''] ?? {}
    const list = Object.entries(features).map(([type, one]) => ({ feature_type: type, ...one }))
    return c.json({ code: 0, data: { features: list } })
  })

  app.get('/zobrin/canvas/v1/runtime', (c) => {
    const bound = store.get().canvases[c.req.query('canvas_id') ?? '']
    const { sandbox_id, session_id, runtime_mode } = bound ?? {}
    return c.json({ code: 0, data: { sandbox_id, corvale_session_id: session_id, runtime_mode } })
  })
  app.post('/zobrin/canvas/v1/runtime/bind', async (c) => {
    const body = await c.req.json()
    store.change(({ canvases }) => {
      // The first mode of a canvas stays.
      const mode = canvases[body.canvas_id]?.runtime_mode || body.runtime_mode || ''
      const { sandbox_id, corvale_session_id: session_id } = body
      canvases[body.canvas_id] = { sandbox_id, session_id, runtime_mode: mode }
    })
    return c.json({ code: 0, data: {} })
  })
  return app
}
