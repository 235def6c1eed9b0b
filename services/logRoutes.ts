/*
 * Appends posted log records to a JSONL file and moves that file aside once it has grown too
 * large.
 */
import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import { Hono } from 'hono'
import type { ServiceContext } from './context'

const MAX_SIZE = 20 * 1024 * 1024

/** Keeps the program's log records, a line each, in one file for each topic. */
export function logRoutes({ dataDir }: ServiceContext) {
  const folder = path.join(dataDir, 'logs')
  const app = new Hono()
  app.post('/tracklog', async (c) => {
    // Keeps the name inside the folder: `a/b` becomes `a_b`.
    const topic = (c.req.query('topic_id') ?? '').replace(/[^\w-]/g, '_') || 'unknown'
    const { logs, source } = await c.req.json()
    if (!Array.isArray(logs)) return c.json({ error: 'logs missing' }, 400)
    const file = path.join(folder, `${topic}.jsonl`)
    mkdirSync(folder, { recursive: true })
    // Measured before appending, so a file can pass 20 MiB by one batch. The rename replaces the
    // previous `.1`.
    if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > MAX_SIZE)
      renameSync(file, `${file}.1`)
    // A record's own `source` wins.
    const lines = logs.map((record) => JSON.stringify({ source, ...record }))
    appendFileSync(file, `${lines.join('\n')}\n`)
    return c.body(null, 204)
  })
  return app
}
