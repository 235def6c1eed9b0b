import path from 'node:path'
import { Hono } from 'hono'
import { contentTypeOf } from '../../src/shared/mediaTypes'
import { writeWhole } from '../../src/files/writeWhole'
import type { Accounts } from '../accounts'
import type { ServiceContext } from '../context'
import { serveFile } from '../serveFile'
import { grantIdOf, isSigned } from './isSigned'
import { REGION } from './objectStore'
import type { ObjectPlace, ObjectStore } from './objectStore'

/** Programs are no documents, and nobody should get one through a conversation. */
const REFUSED = /\.(exe|dll|msi|bat|cmd|com|scr|pif|app|dmg|pkg|deb|rpm)$/i

/** From "/storage/<bucket>/<key>", as it stands in an address. */
function placeOf(pathname: string): ObjectPlace {
  const [, , bucket = '', ...key] = pathname.split('/').map(decodeURIComponent)
  return { bucket, key: key.join('/') }
}

/** The backend's part: hands out where an object may be written, and how it is read. */
export function credentialRoutes(
  { faults }: ServiceContext,
  accounts: Accounts,
  objects: ObjectStore,
) {
  const app = new Hono()
  app.post('/zobrin/scrivell/v1/get_credential', async (c) => {
    const { file_name: name = '', is_public: isPublic, specify_dir: folder } = await c.req.json()
    if (!name || REFUSED.test(name)) return c.json({ code: 400, msg: '不支持的文件类型' }, 400)
    const bucket = !isPublic ? 'private' : folder ? 'published' : 'public'
    const owner = accounts.userOf(c.req.header('authorization'))!.userId
    const grant = objects.grant(name, folder ?? '', bucket, owner)
    return c.json({
      code: 0,
      credentials: {
        tmp_secret_id: grant.id,
        tmp_secret_key: grant.secret,
        session_token: grant.sessionToken,
      },
      bucket_name: grant.bucket,
      region: REGION,
      file_path: grant.key,
      signed_url: objects.signedUrl(grant, faults.take('expiredAddresses') ? 0 : undefined),
    })
  })
  return app
}

/**
 * A new signature for an address that has run out. Whoever had it once may read the object, as keys
 * can't be guessed; `mayAsk` knows the tokens that open anything at all.
 */
export function renewalRoutes(objects: ObjectStore, mayAsk: (token?: string) => boolean) {
  const app = new Hono()
  app.post('/zobrin/scrivell/v1/resign_vambo_url', async (c) => {
    if (!mayAsk(c.req.header('authorization')))
      return c.json({ code: 401, msg: 'token expired' }, 401)
    const { file_path: objectPath = '' } = await c.req.json<{ file_path?: string }>()
    if (!/^storage\/[^/]+\/./.test(objectPath)) return c.json({ code: 400, msg: '没有这个文件' })
    return c.json({ code: 0, signed_url: objects.signedUrl(placeOf(`/${objectPath}`)) })
  })
  return app
}

const failure = (code: string, message: string) =>
  `<?xml version="1.0"?><Error><Code>${code}</Code><Message>${message}</Message></Error>`

/** What is shown of a user's file runs nothing and reads nothing. */
const SAFE_HEADERS = {
  'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  'x-content-type-options': 'nosniff',
  'access-control-allow-origin': '*',
  'cache-control': 'private, max-age=31536000, immutable',
}

/** A published page runs what lies beside it, in an origin of its own. */
const PAGE_HEADERS = {
  ...SAFE_HEADERS,
  'content-security-policy': 'sandbox allow-scripts',
  'cache-control': 'no-cache',
}

/** The storage itself. */
export function objectRoutes(objects: ObjectStore) {
  const app = new Hono()

  app.put('/storage/:bucket/*', async (c) => {
    const { bucket, key } = placeOf(new URL(c.req.url).pathname)
    const grant = objects.grantOf(grantIdOf(c.req.raw))
    const body = new Uint8Array(await c.req.arrayBuffer())
    const isGranted = grant?.bucket === bucket && grant.key === key
    if (!isGranted || !(await isSigned(c.req.raw, body, grant)))
      return c.text(failure('AccessDenied', 'Access Denied'), 403)
    writeWhole(objects.fileOf(bucket, key), body)
    objects.useUp(grant)
    return c.body(null, 200)
  })

  app.get('/storage/:bucket/*', async (c) => {
    const { bucket, key } = placeOf(new URL(c.req.url).pathname)
    const { 'q-sign-time': time, 'q-signature': signature } = c.req.query()
    if (!objects.mayRead({ bucket, key }, { time, signature }))
      return c.text(failure('AccessDenied', 'Access Denied'), 403)
    const type = { 'content-type': contentTypeOf(path.extname(key)) }
    const found = await serveFile(objects.fileOf(bucket, key), c.req.header('range'), {
      ...(bucket === 'published' ? PAGE_HEADERS : SAFE_HEADERS),
      ...type,
    })
    return found ?? c.text(failure('NoSuchKey', 'The object does not exist'), 404)
  })
  return app
}
