/*
 * Plays the update service: one route tells whether a version other than the caller's is set in
 * `faults`, the other streams a made-up package. Both read `faults.current` on each request, so
 * the outcome can change while the service runs.
 */
import { randomBytes } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import type { Accounts } from '../accounts'
import type { ServiceContext } from '../context'
import { ANONYMOUS_TOKEN_PREFIX } from '../../src/shared/constants'

/** Nobody can install it, since nobody has signed it. */
const PACKAGE = new Uint8Array(randomBytes(3 * 1_048_576))
const PIECES = 40

/** Half-way it calls `cut`, when there is one. */
function inPieces(pauseMs: number, cut?: () => void): ReadableStream {
  // 3,145,728 bytes in 40 pieces make 78,644 each, with 78,612 left for the last.
  const size = Math.ceil(PACKAGE.length / PIECES)
  let sent = 0
  return new ReadableStream({
    async pull(controller) {
      // After 20 pieces 1,572,880 bytes are out, just past half, so the next pull cuts instead of
      // sending.
      if (cut && sent >= PACKAGE.length / 2) return cut()
      if (sent >= PACKAGE.length) return controller.close()
      if (pauseMs) await wait(pauseMs)
      controller.enqueue(PACKAGE.slice(sent, sent + size))
      sent += size
    },
  })
}

/** Whether there is a newer version, and its package. */
export function updateRoutes({ faults }: ServiceContext, accounts: Accounts, origin: () => string) {
  const app = new Hono<{ Bindings: HttpBindings }>()

  app.post('/zobrin/scrivell/v1/qf/check_update', async (c) => {
    const token = c.req.header('authorization') ?? ''
    // No token and an anonymous one both pass; only a token that looks like a user's but belongs
    // to nobody is turned away.
    if (token && !token.startsWith(ANONYMOUS_TOKEN_PREFIX) && !accounts.userOf(token))
      return c.json({ code: 401, msg: 'token expired' }, 401)
    const { current_version: current = '', platform } = await c.req.json().catch(() => ({}))
    // Without a set version the caller's own is echoed, which makes `isNew` false.
    const { version = current, notes = '', isForced = false } = faults.current.update ?? {}
    const file = `Corvale-${version}.${platform === 'mac' ? 'dmg' : 'exe'}`
    const isNew = version !== current
    return c.json({
      has_update: isNew,
      latest_version: version,
      download_url: isNew ? `${origin()}/updates/${encodeURIComponent(file)}` : '',
      release_notes: notes,
      force_update: isForced,
    })
  })

  app.get('/updates/:file', (c) => {
    const { slowUpdateMs: pauseMs = 0, unsizedUpdate } = faults.current
    const headers = unsizedUpdate ? undefined : { 'content-length': String(PACKAGE.length) }
    // Returns before `faults.take`, so asking for the headers leaves the cut to a real download.
    if (c.req.method === 'HEAD') return c.body(null, 200, headers)
    const cut = faults.take('cutUpdates') ? () => void c.env.outgoing.destroy() : undefined
    return c.body(inPieces(pauseMs, cut), 200, headers)
  })
  return app
}
