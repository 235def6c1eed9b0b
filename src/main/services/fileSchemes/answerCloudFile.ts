import { contentTypeOf } from '../../../shared/mediaTypes'
import { decodeText } from '../../../shared/text/decodeText'
import { isDataLinkReady } from '../sandbox/files/dataLink'
import { openSandboxFileStream } from '../sandbox/files/dataPlane'
import { knownSession } from '../sandbox/sessionRegistry'
import { CLOUD_PAGE_POLICY } from '../tasks/localFiles/pagePolicy'
import { inlineHtmlImageUrls } from './htmlImages/inlineHtmlImageUrls'
import { createMediaCache } from './mediaCache'
import type { Media } from './mediaCache'
import { refuse } from './answers'
import type { FileAddress } from './fileAddress'
import { extensionOf, isCacheableImageExt, isWebPage } from './fileExtensions'

const getOrFetchMedia = createMediaCache()

/** All sessions share the address of their media: a page that opened there could read their files. */
const NO_SCRIPTS = { 'content-security-policy': 'sandbox' }

/** For what opens at its session's own address. */
const OWN_PAGE = { 'content-security-policy': CLOUD_PAGE_POLICY }

class UpstreamError extends Error {
  constructor(readonly status: number) {
    super(`Upstream ${status}`)
  }
}

const upstreamFailure = (status: number) =>
  status === 404 ? refuse(404, 'Not Found') : refuse(status, 'Upstream Error')

type Open = (range?: string) => Promise<Response>

async function fetchImage(open: Open, contentType: string): Promise<Media> {
  const response = await open().catch(() => undefined)
  if (!response?.ok) {
    await response?.body?.cancel()
    throw new UpstreamError(response?.status ?? 502)
  }
  return { bytes: new Uint8Array(await response.arrayBuffer()), contentType }
}

async function answerImage(key: string, open: Open, contentType: string): Promise<Response> {
  try {
    const media = await getOrFetchMedia(key, () => fetchImage(open, contentType))
    return new Response(media.bytes as BodyInit, {
      headers: {
        'content-type': media.contentType,
        'accept-ranges': 'bytes',
        'x-content-type-options': 'nosniff',
        ...NO_SCRIPTS,
      },
    })
  } catch (error) {
    if (error instanceof UpstreamError) return upstreamFailure(error.status)
    throw error
  }
}

function streamOn(upstream: Response, extension: string, added: Record<string, string>): Response {
  const headers = new Headers({
    ...added,
    'content-type': contentTypeOf(extension),
    'accept-ranges': 'bytes',
    'x-content-type-options': 'nosniff',
  })
  for (const name of ['content-length', 'content-range']) {
    const value = upstream.headers.get(name)
    if (value) headers.set(name, value)
  }
  return new Response(upstream.body, { status: upstream.status, headers })
}

/** Streams a file of a cloud sandbox, so that players can seek without the host holding the file. */
export async function answerCloudFile(
  { sessionKey, path, place }: FileAddress,
  request: Request,
): Promise<Response> {
  const session = knownSession(sessionKey)
  const link = session?.getDataEndpoint()
  if (!session || !isDataLinkReady(link)) return refuse(502, '沙箱连接不可用')
  const open: Open = (range) => openSandboxFileStream(link, path, session.getSandboxToken(), range)

  const extension = extensionOf(path)
  const range = request.headers.get('range') ?? undefined
  // What a page loads carries no version, so the cache could only bring back an old picture.
  if (!place && !range && isCacheableImageExt(extension))
    return answerImage(request.url, open, contentTypeOf(extension))

  const isPage = place !== undefined && isWebPage(extension)
  const upstream = await open(isPage ? undefined : range)
  if (!upstream.ok) {
    await upstream.body?.cancel()
    return upstreamFailure(upstream.status)
  }
  if (!isPage) return streamOn(upstream, extension, place ? OWN_PAGE : NO_SCRIPTS)
  const markup = decodeText(new Uint8Array(await upstream.arrayBuffer()))
  return new Response(await inlineHtmlImageUrls(markup), {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'x-content-type-options': 'nosniff',
      ...OWN_PAGE,
    },
  })
}
