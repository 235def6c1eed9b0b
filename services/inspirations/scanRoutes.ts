/*
 * Plays both sides of a sign-in by scanned code. The program asks for a state, fetches a QR
 * picture that holds its address, and polls until a browser has chosen a collection there; then it
 * trades the code it was given for a pocket token. The scans hold the progress, and the pockets
 * issue the token.
 */
import { Hono } from 'hono'
import { toBuffer } from 'qrcode'
import { ANONYMOUS_TOKEN_PREFIX } from '../../src/shared/constants'
import type { ServiceContext } from '../context'
import { confirmedPage, confirmPage, stalePage } from './confirmPage'
import { COLLECTIONS } from './pockets'
import type { Pockets } from './pockets'
import { createScans } from './scans'

/** The gateway's sign-in by a scanned code. As no phone reaches this machine, a browser confirms. */
export function scanRoutes(context: ServiceContext, pockets: Pockets) {
  const { say, origin } = context
  // Scans live in memory only, so a restart ends those under way, while tokens already issued are
  // kept in the pockets' store.
  const scans = createScans(context)
  const app = new Hono()

  app.post('/kelm/scan/state', (c) => c.json({ Response: { State: scans.begin() } }))

  app.post('/kelm/parlo/getUnlimitedQRCode', async (c) => {
    if (!c.req.header('token')?.startsWith(ANONYMOUS_TOKEN_PREFIX)) return c.body(null, 401)
    const { Scene: state, Width: width = 300, IsHyaline: isClear } = await c.req.json()
    const address = `${origin()}/scan/${state}`
    say(`To open the Inspiration Pocket, visit ${address}`)
    // The last two digits are the opacity, so 00 leaves the light squares fully transparent.
    const color = { light: isClear ? '#ffffff00' : '#ffffff' }
    const picture = await toBuffer(address, { width, margin: 1, color })
    return c.body(new Uint8Array(picture), 200, { 'content-type': 'image/png' })
  })

  app.post('/kelm/scan/check_code', async (c) => {
    const { State: state } = await c.req.json()
    return c.json({ Response: scans.check(state) })
  })

  app.post('/kelm/login/token', async (c) => {
    const { Code: code } = await c.req.json()
    const collection = scans.redeem(code)
    if (!collection) return c.json({ Response: { Error: { Message: 'invalid code' } } })
    return c.json({ Response: { Token: pockets.issueToken(collection) } })
  })

  app.get('/scan/:state', (c) => {
    const isWaiting = scans.check(c.req.param('state')).Status === 'wait'
    return c.html(isWaiting ? confirmPage() : stalePage())
  })
  app.post('/scan/:state', async (c) => {
    const { collection } = await c.req.parseBody()
    // A form field can also be a file, and hasOwn keeps inherited names such as constructor from
    // passing as a collection.
    const isKnown = typeof collection === 'string' && Object.hasOwn(COLLECTIONS, collection)
    // The scan is confirmed only for a known collection; any other choice leaves it waiting.
    const isConfirmed = isKnown && scans.confirm(c.req.param('state'), collection)
    return c.html(isConfirmed ? confirmedPage() : stalePage())
  })
  return app
}
