import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { serve } from '@hono/node-server'
import type { ServerType } from '@hono/node-server'
import { Hono } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { createAccounts } from './accounts'
import { agentRoutes } from './agentHost/agentRoutes'
import { bindingRoutes } from './backend/bindingRoutes'
import { conversationRoutes } from './backend/conversationRoutes'
import { modelRoutes } from './backend/modelRoutes'
import { runtimeRoutes } from './backend/runtimeRoutes'
import { searchRoutes } from './backend/searchRoutes'
import { updateRoutes } from './backend/updateRoutes'
import { userRoutes } from './backend/userRoutes'
import { canvasRoutes } from './canvas/canvasRoutes'
import { createCanvasStore } from './canvas/canvasStore'
import { createBoardLayout } from './canvas/layOutBoard'
import { canvasRuntimeRoutes } from './canvas/runtimeRoutes'
import { createCaptcha } from './captcha/routes'
import type { ServiceContext } from './context'
import { controlRoutes } from './controlRoutes'
import { createFaults } from './faults'
import { eventRoutes } from './events/eventRoutes'
import { chatConfigRoutes } from './experts/chatConfigRoutes'
import { expertRoutes, pluginRoutes } from './experts/expertRoutes'
import { gatewayRoutes } from './gateway/routes'
import { imageRoutes } from './inspirations/imageRoutes'
import { createPictureAddresses } from './inspirations/pictureAddresses'
import { createPockets } from './inspirations/pockets'
import { scanRoutes } from './inspirations/scanRoutes'
import { createGrants } from './knowledge/grants'
import { mcpRoutes } from './knowledge/mcpRoutes'
import { oauthRoutes } from './knowledge/oauthRoutes'
import { lessonRoutes } from './lessons/lessonRoutes'
import { logRoutes } from './logRoutes'
import { certificateFile, openCertificate } from './market/certificate'
import { marketRoutes, packageRoutes } from './market/marketRoutes'
import { createPackages } from './market/packages'
import { fileRoutes } from './sandboxes/fileRoutes'
import { createSandboxes } from './sandboxes/sandboxes'
import { createSandboxPlugins } from './sandboxes/sandboxPlugins'
import { createSandboxSkills } from './sandboxes/sandboxSkills'
import { createObjectStore } from './storage/objectStore'
import { credentialRoutes, objectRoutes, renewalRoutes } from './storage/routes'

export interface ServicesOptions {
  /** 0 takes any free port. */
  port: number
  /** Of the packages, which come over TLS alone. */
  tlsPort?: number
  dataDir: string
  say?: (line: string) => void
  searchUrl?: string
}

const OWN_HOSTS = new Set(['127.0.0.1', 'localhost'])

type Listening = Omit<Parameters<typeof serve>[0], 'hostname'>

async function listen(options: Listening): Promise<ServerType> {
  const server = serve({ ...options, hostname: '127.0.0.1' } as Parameters<typeof serve>[0])
  await new Promise((resolve, reject) => {
    server.on('listening', resolve)
    server.on('error', reject)
  })
  return server
}

const addressOf = (scheme: string, server: ServerType) =>
  `${scheme}://127.0.0.1:${(server.address() as AddressInfo).port}`

const close = (server: ServerType) =>
  new Promise<void>((resolve) => {
    server.close(() => resolve())
    if ('closeAllConnections' in server) server.closeAllConnections()
  })

/** Everything that the program talks to over the network, on this machine alone. */
export async function startServices({
  port,
  tlsPort = 0,
  dataDir,
  say = () => {},
  searchUrl = process.env.SEARCH_URL,
}: ServicesOptions) {
  let origin = ''
  let tlsOrigin = ''
  const faults = createFaults()
  const context: ServiceContext = { dataDir, faults, say, searchUrl, origin: () => origin }
  const accounts = createAccounts(context)
  const captcha = createCaptcha(context)

  const sandboxes = createSandboxes(context)
  const sandboxSkills = createSandboxSkills(context, sandboxes)
  const sandboxPlugins = createSandboxPlugins(context, sandboxes)
  const packages = createPackages(() => tlsOrigin)
  const agents = agentRoutes(context, sandboxes)
  const objects = createObjectStore(context)
  const knowledgeGrants = createGrants(context)
  const pockets = createPockets(context)
  const canvases = createCanvasStore(context)
  const pictureAddressOf = createPictureAddresses(context, objects)
  const layOutBoard = createBoardLayout(context, accounts, canvases, pictureAddressOf)

  const app = new Hono()
  app.use(async (c, next) => {
    // Else a web page could reach them under a name of its own.
    if (!OWN_HOSTS.has(new URL(c.req.url).hostname)) return c.text('unknown host', 421)
    await next()
  })
  app.use(async (c, next) => {
    if (c.req.path.startsWith('/control/')) return next()
    if (faults.current.delayMs) await wait(faults.current.delayMs)
    const { status } = faults.current
    if (!status || !c.req.path.startsWith(status.path) || !faults.take('status')) return next()
    if (status.isCarriedOut) await next()
    c.res = undefined
    const text = status.status === 200 ? '<!doctype html><title>Sign in</title>' : 'unavailable'
    c.res = c.text(text, status.status as ContentfulStatusCode)
    return undefined
  })
  app.route('/', controlRoutes(context, layOutBoard))
  app.route('/', logRoutes(context))
  app.route('/', captcha.routes)
  app.route('/', gatewayRoutes(context, accounts, captcha))
  app.route('/', oauthRoutes(knowledgeGrants))
  app.route('/', mcpRoutes(knowledgeGrants))
  app.route('/', userRoutes(accounts))
  app.route(
    '/',
    updateRoutes(context, accounts, () => tlsOrigin),
  )
  app.route('/', packageRoutes(context, packages))
  app.route('/', expertRoutes(context))
  app.route('/', scanRoutes(context, pockets))
  app.route('/', imageRoutes(context, pockets, objects))
  const mayRenew = (token?: string) =>
    Boolean(accounts.userOf(token) ?? pockets.collectionOf(token))
  app.route('/', renewalRoutes(objects, mayRenew))
  // What belongs to a user's account asks for the user's token.
  app.use('/zobrin/*', async (c, next) => {
    if (accounts.userOf(c.req.header('authorization'))) return next()
    return c.json({ code: 401, msg: 'token expired' }, 401)
  })
  app.route('/', conversationRoutes(context, sandboxes, agents, sandboxSkills, sandboxPlugins))
  app.route('/', runtimeRoutes(context, sandboxes, sandboxSkills, sandboxPlugins))
  app.route('/', marketRoutes(context, packages))
  app.route('/', pluginRoutes(context, packages))
  app.route('/', chatConfigRoutes(context, accounts, packages))
  app.route('/', eventRoutes(context))
  app.route('/', lessonRoutes(context, accounts))
  app.route('/', bindingRoutes(context))
  app.route('/', canvasRuntimeRoutes(context, accounts))
  app.route('/', canvasRoutes(accounts, canvases))
  app.route('/', modelRoutes(agents.models))
  app.route('/', searchRoutes(context))
  app.route('/', agents.routes)
  app.route('/', fileRoutes(context, sandboxes))
  app.route('/', credentialRoutes(context, accounts, objects))
  app.route('/', objectRoutes(objects))

  const [server, tlsServer] = await Promise.all([
    listen({ fetch: app.fetch, port }),
    openCertificate(dataDir).then((serverOptions) =>
      listen({ fetch: app.fetch, port: tlsPort, createServer, serverOptions }),
    ),
  ])
  origin = addressOf('http', server)
  tlsOrigin = addressOf('https', tlsServer)
  return {
    origin,
    faults,
    /** Whoever reads packages must trust it. */
    certificate: certificateFile(dataDir),
    close: async () => void (await Promise.all([server, tlsServer].map(close))),
  }
}
