import type { AddressInfo } from 'node:net'
import path from 'node:path'
import { serve } from '@hono/node-server'
import { WebSocketServer } from 'ws'
import type { FollowRequest, ZuvPermissionMode } from '../src/shared/localRuntime'
import { createAttachments } from './attachments'
import { loadPlugins } from './deployment/loadPlugins'
import type { Deployment } from './deployment/readDeployment'
import { createPressureBoard } from './follow/contextPressure'
import { createInteractions } from './interactions/interactions'
import { createModelDirectory } from './models/modelDirectory'
import { createModels } from './models/models'
import { createAccess } from './server/access'
import { createRoutes } from './server/routes'
import { serveStreams } from './server/streams'
import type { Endpoint } from './server/streams'
import { createSessions } from './sessions/sessions'
import { createSettings } from './settings/settings'
import { createSessionStore } from './storage/sessionStore'

const MAX_MESSAGE_BYTES = 64 * 1024 * 1024

export interface RuntimeOptions {
  home: string
  host: string
  /** 0 takes any free port. */
  port: number
  env: NodeJS.ProcessEnv
  offersPractice: boolean
  mode: ZuvPermissionMode
  deployment: Deployment
}

/** The agents of this machine, for the program that holds the token in the answered address. */
export async function startRuntime(options: RuntimeOptions) {
  const { home, host, port, env, offersPractice, mode, deployment } = options
  const provisions = await loadPlugins(deployment.plugins)
  const interactions = createInteractions()
  const pressures = createPressureBoard()
  const { credentials } = provisions
  const settings = createSettings(home)
  const models = createModels({ env, offersPractice, settings, credentials })
  const directory = createModelDirectory(settings, models)
  const attachments = createAttachments(path.join(home, 'attachments'))
  const { skillFolders } = deployment
  const sessions = createSessions(createSessionStore(home), {
    models,
    attachments,
    interactions,
    provisions,
    mode,
    env,
    skillFolders,
    pressures,
  })
  const access = createAccess()
  let origin = ''

  const endpoints: Record<string, Endpoint> = {
    'session/follow': ({ request }: { request: FollowRequest }, send) =>
      sessions.follow(request.address.sessionId, send),
    'session/control': (_args, send) => pressures.listen(send),
    'workspace/follow': () => () => {},
    $events: (_args, send) => interactions.listen(send),
  }

  const engine = { sessions, interactions, models, directory, settings, credentials, attachments }
  const routes = createRoutes(engine, access, () => origin)
  const server = serve({ fetch: routes.fetch, hostname: host, port })
  await new Promise((resolve, reject) => {
    server.on('listening', resolve)
    server.on('error', reject)
  })
  origin = `http://${host}:${(server.address() as AddressInfo).port}`

  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES })
  server.on('upgrade', (request, socket, head) => {
    if (request.url !== '/api/remote.mux' || !access.isAllowed(request.headers, origin))
      return void socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n')
    sockets.handleUpgrade(request, socket, head, (opened) => serveStreams(opened, endpoints))
  })

  return {
    url: `${origin}/?token=${access.token}`,
    close(): void {
      sessions.releaseAll()
      sockets.clients.forEach((socket) => socket.terminate())
      server.close()
    },
  }
}
