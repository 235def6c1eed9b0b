import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { Hono } from 'hono'
import type { RpcAnswer, RpcRequest, RpcResult, UploadResult } from '../../src/shared/localRuntime'
import { codeOf, failure } from '../failure'
import type { Access } from './access'
import { createMethods } from './methods'
import type { Engine } from './methods'

/**
 * Awaiting inside the try catches both a throw and a rejected promise, so a failed call still gets
 * a JSON answer, with ok false.
 */
async function resultOf(work: () => unknown): Promise<RpcResult> {
  try {
    return { ok: true, value: await work() }
  } catch (error) {
    return { ok: false, error: { code: codeOf(error), message: (error as Error).message } }
  }
}

/** The door, and behind it every method by POST. */
export function createRoutes(engine: Engine, access: Access, origin: () => string) {
  const methods = createMethods(engine) as Record<string, (args: unknown) => unknown>
  const app = new Hono()

  app.get('/connect', (c) => {
    if (c.req.query('token') !== access.token) return c.body(null, 401)
    c.header('set-cookie', `${access.cookie}; Path=/; HttpOnly; SameSite=Strict`)
    return c.redirect('/')
  })

  app.use('/api/*', async (c, next) => {
    const headers = { cookie: c.req.header('cookie'), origin: c.req.header('origin') }
    return access.isAllowed(headers, origin()) ? next() : c.body(null, 401)
  })

  app.post('/api/session/uploadFileBinary', async (c) => {
    const { sessionId = '', name = '' } = c.req.query()
    // A request without a body becomes an empty stream, so an empty file takes the same way as a
    // full one.
    const bytes = c.req.raw.body as ReadableStream | null
    const content = bytes ? Readable.fromWeb(bytes) : Readable.from([])
    const result = await resultOf(async () => ({
      receiptId: await engine.attachments.receive(sessionId, name, content),
    }))
    return c.json(result as UploadResult)
  })

  app.post('/api/*', async (c) => {
    const { rpcId, method, payload } = await c.req.json<RpcRequest>()
    const result = await resultOf(() => {
      // The name comes from the body, not the path. Looking at own keys alone makes inherited ones
      // such as toString end as METHOD_NOT_FOUND.
      if (!Object.hasOwn(methods, method))
        throw failure('METHOD_NOT_FOUND', `no such method: ${method}`)
      return methods[method]!(payload.args)
    })
    return c.json<RpcAnswer>({ rpcId, result })
  })
  return app
}
