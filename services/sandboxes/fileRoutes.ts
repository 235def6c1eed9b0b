/*
 * Lets holders of a sandbox's token download, upload and list its files over HTTP. Each request
 * first passes the middleware, which checks the token and may answer with a failure set in faults.
 * The handler then has locate turn the given path into a real one inside the sandbox's folder, and
 * a path that leads out ends as an error reply. The middleware has to be registered before the
 * routes, since Hono runs handlers in that order.
 */
import { readdir, readlink, stat } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { Hono } from 'hono'
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { insideFolder } from '../../agent'
import { writeWhole } from '../../src/files/writeWhole'
import type { ServiceContext } from '../context'
import { serveFile } from '../serveFile'
import type { Sandboxes } from './sandboxes'

const notFound = (c: Context) => c.json({ code: 'not_found', message: 'path not found' }, 404)

/** The file that a sandbox knows by an absolute path; nothing for one that leads out of it. */
const locate = (root: string, given: string) =>
  insideFolder(root, `.${path.posix.normalize(`/${given}`)}`).catch(() => undefined)

/** Reads, writes and lists the files of a sandbox for whoever has a token of it. */
export function fileRoutes({ faults }: ServiceContext, sandboxes: Sandboxes) {
  const app = new Hono()

  app.use('/sandboxes/:place/*', async (c, next) => {
    // The place may have a number in front: `8080-abc` means sandbox `abc`. rootOf must strip it
    // in the same way, or the token of one sandbox would be checked and the files of another
    // served.
    const sandboxId = c.req.param('place').replace(/^\d+-/, '')
    if (!sandboxes.isToken(sandboxId, c.req.header('x-access-token'))) return c.body(null, 403)
    const failing = faults.take('fileStatus')
    if (failing) return c.text('unavailable', failing.status as ContentfulStatusCode)
    return next()
  })
  const rootOf = (c: Context) =>
    sandboxes.filesOf((c.req.param('place') ?? '').replace(/^\d+-/, ''))

  app.get('/sandboxes/:place/files', async (c) => {
    // The path is flattened at the sandbox's root first, so `../../x` is looked up as `/x`.
    const file = await locate(rootOf(c), c.req.query('path') ?? '')
    return (file && (await serveFile(file, c.req.header('range')))) || notFound(c)
  })

  app.post('/sandboxes/:place/files', async (c) => {
    const target = await locate(rootOf(c), c.req.query('path') ?? '')
    const { file } = await c.req.parseBody()
    // A form field that holds plain text arrives as a string and is refused here, like a path that
    // leads out.
    if (!target || !(file instanceof File)) return c.json({ message: 'file missing' }, 400)
    writeWhole(target, Buffer.from(await file.arrayBuffer()), { isDocument: true })
    return c.json([{ path: c.req.query('path') }])
  })

  app.post('/sandboxes/:place/filesystem.Filesystem/ListDir', async (c) => {
    const { path: given = '/' } = await c.req.json()
    await wait(faults.current.listingMs)
    const folder = await locate(rootOf(c), given)
    // A path that is missing or is no folder gives undefined and so a 404, while an empty folder
    // gives an empty list and is answered as such.
    const found = folder
      ? await readdir(folder, { withFileTypes: true }).catch(() => undefined)
      : undefined
    if (!folder || !found) return notFound(c)
    const entries = await Promise.all(
      found.map(async (entry) => {
        const real = path.join(folder, entry.name)
        // This follows links, so size and time are those of the target. A link that leads nowhere
        // fails here and is still listed, with size 0 and no time.
        const stats = await stat(real).catch(() => undefined)
        // The entry describes the link itself, so a link to a folder is listed as a file, with its
        // target beside it.
        const isLink = entry.isSymbolicLink()
        return {
          name: entry.name,
          path: path.posix.join(`/${given}`.replace(/\/+/g, '/'), entry.name),
          type: entry.isDirectory() ? 'FILE_TYPE_DIRECTORY' : 'FILE_TYPE_FILE',
          size: String(stats?.size ?? 0),
          modifiedTime: stats?.mtime.toISOString(),
          permissions: isLink ? 'Lrwxrwxrwx' : entry.isDirectory() ? 'drwxr-xr-x' : '-rw-r--r--',
          ...(isLink && { symlinkTarget: await readlink(real) }),
        }
      }),
    )
    return c.json({ entries })
  })
  return app
}
