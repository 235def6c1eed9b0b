import { Hono } from 'hono'
import type { ServiceContext } from './context'
import type { Faults } from './faults'

/** Switches the documented failures on and off, for tests. JSON alone, so that no web page reaches it. */
export function controlRoutes({ faults }: ServiceContext) {
  const app = new Hono()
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
