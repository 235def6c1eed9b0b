import { Hono } from 'hono'
import type { Context } from 'hono'
import type { Accounts } from '../accounts'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

interface Binding {
  sandbox_id: string
  corvale_session_id: string
  runtime_mode: string
}

/** Which agent session belongs to a canvas. */
export function canvasRuntimeRoutes({ dataDir }: ServiceContext, accounts: Accounts) {
  const store = createStore<Record<string, Binding>>(dataDir, 'canvasSessions', {})
  const app = new Hono()

  /** Numbers of canvases are easily guessed, and a session lets whoever knows it in. */
  const keyOf = (c: Context, canvasId: unknown) =>
    `${accounts.userOf(c.req.header('authorization'))!.userId}/${canvasId}`

  app.get('/zobrin/canvas/v1/runtime', (c) => {
    const nothing = { sandbox_id: '', corvale_session_id: '', runtime_mode: '' }
    return c.json({
      code: 0,
      msg: '',
      ...nothing,
      ...store.get()[keyOf(c, c.req.query('canvas_id'))],
    })
  })
  app.post('/zobrin/canvas/v1/runtime/bind', async (c) => {
    const { canvas_id, sandbox_id, corvale_session_id, runtime_mode = '' } = await c.req.json()
    const key = keyOf(c, canvas_id)
    store.change((bindings) => {
      // The first mode of a canvas stays.
      const mode = bindings[key]?.runtime_mode || runtime_mode
      bindings[key] = { sandbox_id, corvale_session_id, runtime_mode: mode }
    })
    return c.json({ code: 0, msg: '' })
  })
  return app
}
