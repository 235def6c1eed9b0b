/*
 * Answers a request for a cloud file in one of four ways: a redirect to its session's own origin,
 * a picture through a shared cache, a web page with remote pictures written into it, or the
 * upstream body passed on as a stream. The host decides where the session and the path are read
 * from. Bytes come through one opener bound to the session's link and token, and a failed upstream
 * answer has its body cancelled before it is refused.
 */
import { SANDBOX_DATA_LINK_MISSING, isDataLinkReady } from '../sandbox/files/dataLink'
import { openSandboxFileStream } from '../sandbox/files/dataPlane'
import { getSessionFor } from '../sandbox/sessionRegistry'
import { DEFAULT_SESSION_KEY } from '../sandbox/sessionKey'
import { inlineHtmlImageUrls } from './htmlImages/inlineHtmlImageUrls'
import { createMediaCache } from './mediaCache'
import type { Media } from './mediaCache'
import { decodePath, encodePath, refuse } from './answers'
import { hostOfSession, sessionOfHost } from './sessionHost'
import {
  extensionOf,
  isCacheableImageExt,
  isWebPage,
  streamTypeOf,
  withCharset,
} from './streamTypes'

const getOrFetchMedia = createMediaCache()

/**
 * Carries the upstream status through the cache to `answerImage`, which turns it into a refusal;
 * because it is thrown, the failed answer is not stored.
 */
class UpstreamError extends Error {
  constructor(readonly status: number) {
    super(`Upstream ${status}`)
  }
}

const upstreamFailure = (status: number) =>
  status === 404 ? refuse(404, 'Not Found') : refuse(status, 'Upstream Error')

type Open = (range?: string) => Promise<Response>

async function fetchImage(open: Open, contentType: string): Promise<Media> {
  // A rejected open counts as no answer at all and becomes 502, while an upstream 404 stays 404.
  const response = await open().catch(() => undefined)
  if (!response?.ok) {
    await response?.body?.cancel()
    throw new UpstreamError(response?.status ?? 502)
  }
  return { bytes: new Uint8Array(await response.arrayBuffer()), contentType }
}

async function answerImage(key: string, open: Open, contentType: string): Promise<Response> {
  try {
    // The key is the whole address, so a changed query value fetches anew, and requests for the
    // same address share one running fetch.
    const media = await getOrFetchMedia(key, () => fetchImage(open, contentType))
    return new Response(media.bytes as BodyInit, {
      headers: {
        'content-type': media.contentType,
        'accept-ranges': 'bytes',
        'x-content-type-options': 'nosniff',
      },
    })
  } catch (error) {
    if (error instanceof UpstreamError) return upstreamFailure(error.status)
    throw error
  }
}

function streamOn(upstream: Response, extension: string): Response {
  const headers = new Headers({
    'content-type': withCharset(extension),
    'accept-ranges': 'bytes',
    'x-content-type-options': 'nosniff',
  })
  // For bytes 0-99 of 500, upstream's 206 passes on with `content-range: bytes 0-99/500` and
  // length 100; a header upstream left out stays out.
  for (const name of ['content-length', 'content-range']) {
    const value = upstream.headers.get(name)
    if (value) headers.set(name, value)
  }
  return new Response(upstream.body, { status: upstream.status, headers })
}

/** Streams a file of a cloud sandbox, so that players can seek without the host holding the file. */
export async function answerCloudFile(request: Request): Promise<Response> {
  const { host, pathname, searchParams } = new URL(request.url)
  const ofPage = sessionOfHost('cloud', host)
  const sessionKey = ofPage ?? (searchParams.get('session') || DEFAULT_SESSION_KEY)
  const byPath = host === 'html' || ofPage !== undefined
  const file = byPath ? decodePath(pathname) : searchParams.get('p')
  // A badly encoded path, an empty one and a missing `p` all end here.
  if (!file) return refuse(400, 'Bad Request')
  if (host === 'html') {
    const location = `sandbox-file://${hostOfSession('cloud', sessionKey)}/${encodePath(file)}`
    return new Response(null, { status: 302, headers: { location, 'cache-control': 'no-store' } })
  }

  const session = getSessionFor(sessionKey)
  const link = session.getDataEndpoint()
  if (!isDataLinkReady(link)) return refuse(502, SANDBOX_DATA_LINK_MISSING)
  const open: Open = (range) => openSandboxFileStream(link, file, session.getSandboxToken(), range)

  const extension = extensionOf(file)
  const range = request.headers.get('range') ?? undefined
  // What a page loads carries no version, so the cache could only bring back an old picture.
  if (!byPath && !range && isCacheableImageExt(extension))
    return answerImage(request.url, open, streamTypeOf(extension))

  const upstream = await open(range)
  if (!upstream.ok) {
    await upstream.body?.cancel()
    return upstreamFailure(upstream.status)
  }
  // Only a page reached by path is rewritten. That needs its whole text and changes its length, so
  // upstream's `content-length` is not passed on.
  if (!byPath || !isWebPage(extension)) return streamOn(upstream, extension)
  return new Response(await inlineHtmlImageUrls(await upstream.text()), {
    headers: { 'content-type': 'text/html; charset=utf-8', 'x-content-type-options': 'nosniff' },
  })
}
