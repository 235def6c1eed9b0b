import { Hono } from 'hono'
import type { BoardRequest, LayOutBoard } from './canvas/layOutBoard'
import type { ServiceContext } from './context'
import type { Faults } from './faults'

/** Switches the documented failures on and off, and lays out boards, for tests. JSON alone, so that no web page reaches it. */
export function controlRoutes({ faults }: ServiceContext, layOutBoard: LayOutBoard) {
  const app = new Hono()
  app.post('/control/canvas', async (c) => {
    if (!c.req.header('content-type')?.startsWith('application/json')) return c.body(null, 415)
    const canvasId = layOutBoard(await c.req.json<BoardRequest>())
    return canvasId ? c.json({ canvasId }) : c.body(null, 401)
  })
  app.post('/control/faults', async (c) => {
    if (!c.req.header('content-type')?.startsWith('application/json')) return c.body(null, 415)
    faults.set(await c.req.json<Faults>())
    return c.json(faults.current)
  })
  app.delete('/control/faults', (c) => {
    faults.reset()
    return c.json({})
  })
  return app
}
