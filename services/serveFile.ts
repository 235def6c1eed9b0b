import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { Readable } from 'node:stream'

function rangeOf(header: string | undefined, size: number) {
  const [, start, end] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (start === undefined || (!start && !end)) return undefined
  const first = start ? Number(start) : Math.max(0, size - Number(end))
  const last = start && end ? Math.min(Number(end), size - 1) : size - 1
  return first <= last ? { first, last } : undefined
}

/** A file, or the part of it that was asked for; nothing when there is none. */
export async function serveFile(
  file: string,
  range: string | undefined,
  headers: Record<string, string> = {},
): Promise<Response | undefined> {
  const stats = await stat(file).catch(() => undefined)
  if (!stats?.isFile()) return undefined
  const part = rangeOf(range, stats.size)
  const { first, last } = part ?? { first: 0, last: stats.size - 1 }
  const body = stats.size
    ? (Readable.toWeb(createReadStream(file, { start: first, end: last })) as ReadableStream)
    : null
  return new Response(body, {
    status: part ? 206 : 200,
    headers: {
      'content-type': 'application/octet-stream',
      'content-length': String(last - first + 1),
      'accept-ranges': 'bytes',
      ...(part && { 'content-range': `bytes ${first}-${last}/${stats.size}` }),
      ...headers,
    },
  })
}
