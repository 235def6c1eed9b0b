import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { createAccounts } from './accounts'
import { agentRoutes } from './agentHost/agentRoutes'
import { bindingRoutes } from './backend/bindingRoutes'
import { conversationRoutes } from './backend/conversationRoutes'
import { modelRoutes } from './backend/modelRoutes'
import { searchRoutes } from './backend/searchRoutes'
import { userRoutes } from './backend/userRoutes'
import { createCaptcha } from './captcha/routes'
import type { ServiceContext } from './context'
import { controlRoutes } from './controlRoutes'
import { createFaults } from './faults'
import { gatewayRoutes } from './gateway/routes'
import { logRoutes } from './logRoutes'
import { fileRoutes } from './sandboxes/fileRoutes'
import { createSandboxes } from './sandboxes/sandboxes'
import { createObjectStore } from './storage/objectStore'
import { credentialRoutes, objectRoutes } from './storage/routes'

export interface ServicesOptions {
  /** 0 takes any free port. */
  port: number
  dataDir: string
  say?: (line: string) => void
  /** A SearXNG instance, which finds what agents search for. */
  searchUrl?: string
}

/** Everything that the program talks to over the network, on this machine alone. */
export async function startServices({
  port,
  dataDir,
  say = () => {},
  searchUrl = process.env.SEARCH_URL,
}: ServicesOptions) {
  let origin = ''
  const faults = createFaults()
  const context: ServiceContext = { dataDir, faults, say, origin: () => origin }
  const accounts = createAccounts(context)
  const captcha = createCaptcha(context)

  const sandboxes = createSandboxes(context)
  const agents = agentRoutes(context, sandboxes)
  const objects = createObjectStore(context)

  const app = new Hono()
  app.use(async (c, next) => {
    if (c.req.path.startsWith('/control/')) return next()
    if (faults.current.delayMs) await wait(faults.current.delayMs)
    const { status } = faults.current
    if (status && c.req.path.startsWith(status.path) && faults.take('status'))
      return c.text('unavailable', status.status as ContentfulStatusCode)
    return next()
  })
  app.route('/', controlRoutes(context))
  app.route('/', logRoutes(context))
  app.route('/', captcha.routes)
  app.route('/', gatewayRoutes(context, accounts, captcha))
  app.route('/', userRoutes(accounts))
  // What belongs to a user's account asks for the user's token.
  app.use('/zobrin/*', async (c, next) => {
    if (accounts.userOf(c.req.header('authorization'))) return next()
    return c.json({ code: 401, msg: 'token expired' }, 401)
  })
  app.route('/', conversationRoutes(context, sandboxes, agents))
  app.route('/', bindingRoutes(context))
  app.route('/', modelRoutes(agents.models))
  app.route('/', searchRoutes(searchUrl))
  app.route('/', agents.routes)
  app.route('/', fileRoutes(context, sandboxes))
  app.route('/', credentialRoutes(context, objects))
  app.route('/', objectRoutes(objects))

  const server = serve({ fetch: app.fetch, hostname: '127.0.0.1', port })
  await new Promise((resolve, reject) => {
    server.on('listening', resolve)
    server.on('error', reject)
  })
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    origin,
    faults,
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve())
        if ('closeAllConnections' in server) server.closeAllConnections()
      }),
  }
}
