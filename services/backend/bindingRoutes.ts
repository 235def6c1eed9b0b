/*
 * Remembers for each topic and feature which sandbox and session belong to it. One route stores a
 * binding, the other lists a topic's bindings, both through a single store in the data folder.
 */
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
}

/** Where the sessions of topics are. */
export function bindingRoutes({ dataDir }: ServiceContext) {
  const store = createStore<BindingData>(dataDir, 'bindings', { topics: {} })
  const app = new Hono()

  app.post('/zobrin/quenloft/v1/topic/cloud-agent/set-session', async (c) => {
    const { topic_id: topic, feature_type: feature, ...binding } = await c.req.json()
    // The topic's entry is made on first use. A second binding for the same feature replaces the
    // first.
    store.change(({ topics }) => ((topics[topic] ??= {})[feature] = binding))
    return c.json({ code: 0, data: {} })
  })
  app.get('/zobrin/quenloft/v1/topic/cloud-agent/get-session', (c) => {
    const features = store.get().topics[c.req.query('topic_id') ?? ''] ?? {}
    // Puts back the feature type, which was split off as the key when the binding was stored. An
    // unknown topic gives an empty list.
    const list = Object.entries(features).map(([type, one]) => ({ feature_type: type, ...one }))
    return c.json({ code: 0, data: { features: list } })
  })
  return app
}
