/*
 * Turns a checked, already opened file into a `Response`. `createLocalFileResponse` gets the
 * handle from `readGuardedFile` and passes it to `answer`, which works out the headers and then
 * chooses between the whole file, one range, a 416 and headers alone. From there `answer` owns the
 * handle: it closes it before a response without a body, and otherwise leaves that to the read
 * stream, which closes it once it ends.
 */
import type { FileHandle } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { isTextType, OCTET_STREAM } from '../../../../shared/mediaTypes'
import { findEncoding } from '../../../../shared/text/decodeText'
import { parseByteRange } from './byteRange'
import type { GuardOptions } from './guardFile'
import { LOCAL_PAGE_POLICY } from './pagePolicy'
import { readGuardedFile } from './readGuardedFile'
import type { OpenedFile } from './readGuardedFile'

/** So much of a text tells its encoding. */
const HEAD_BYTES = 64 * 1024

/** What the header says holds, whatever a page says of itself. */
async function contentTypeOf(handle: FileHandle, mediaType: string): Promise<string> {
  if (!isTextType(mediaType)) return mediaType
  // Reading at position 0 explicitly doesn't move the handle's own position.
  const { buffer, bytesRead } = await handle.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0)
  return `${mediaType}; charset=${findEncoding(buffer.subarray(0, bytesRead)) ?? 'utf-8'}`
}

function headersOf(mediaType: string): Record<string, string> {
  return {
    'accept-ranges': 'bytes',
    'x-content-type-options': 'nosniff',
    'cache-control': 'no-store',
    ...(mediaType === OCTET_STREAM && { 'content-disposition': 'attachment' }),
    ...(/^(text\/html|image\/svg\+xml)$/.test(mediaType) && {
      'content-security-policy': LOCAL_PAGE_POLICY,
    }),
  }
}

async function answer({ handle, mediaType, size }: OpenedFile, request: Request) {
  const headers = {
    ...headersOf(mediaType),
    'content-type': await contentTypeOf(handle, mediaType),
  }
  // A range counts for GET alone, so a HEAD that names one still gets 200 and the full length.
  const asked = request.method === 'GET' ? request.headers.get('range') : null
  const range = asked === null ? undefined : parseByteRange(asked, size)
  if (asked !== null && !range) {
    await handle.close()
    return new Response(null, {
      status: 416,
      headers: { ...headers, 'content-range': `bytes */${size}` },
    })
  }
  // The end is inclusive: 2 to 4 makes a length of 3, and an empty file gets end -1 and so length
  // 0.
  const { start, end } = range ?? { start: 0, end: size - 1 }
  const init = {
    status: range ? 206 : 200,
    headers: {
      ...headers,
      ...(range && { 'content-range': `bytes ${start}-${end}/${size}` }),
      'content-length': String(end - start + 1),
    },
  }
  // An empty file has to stop here too, as a read stream doesn't accept an end of -1.
  if (request.method === 'HEAD' || size === 0) {
    await handle.close()
    return new Response(null, init)
  }
  const body = Readable.toWeb(handle.createReadStream({ start, end })) as ReadableStream
  return new Response(body, init)
}

/** Streams a file of a workspace, by ranges too. A refusal throws a `LocalFileError`. */
export async function createLocalFileResponse(
  options: GuardOptions,
  request: Request,
): Promise<Response> {
  return answer(await readGuardedFile({ ...options, allowTextPreview: true }), request)
}
