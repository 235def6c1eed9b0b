/*
 * Reads, saves, streams and writes single sandbox files over HTTP at the data link. The reading
 * functions share readFile, which turns each failure into a SandboxFileError whose code decides
 * about retries in withSandboxFileRetry. Streaming and writing throw plain errors instead when the
 * link is not ready, and paths are normalized before they go into an address.
 */
import { saveReply } from '../../../../files/saveReply'
import type { WriteOptions } from '../../../../files/writeWhole'
import { decodeText } from '../../../../shared/text/decodeText'
import { hostLog } from '../../log/hostLog'
import { SANDBOX_DATA_LINK_MISSING, isDataLinkReady } from './dataLink'
import { SandboxFileError, toTransportError } from './fileError'
import { normalizeSandboxFilePath } from './sandboxPath'

/**
 * An empty token sends no header at all.
 */
export const tokenHeader = (token: string): Record<string, string> =>
  token ? { 'x-access-token': token } : {}

export const endpoint = (link: string, path: string) => `${link.replace(/\/+$/, '')}/${path}`

export function requireDataLink(link: string): void {
  if (!isDataLinkReady(link)) throw new Error(SANDBOX_DATA_LINK_MISSING)
}

/**
 * The path is encoded whole, slashes too: "a b.txt" becomes files?path=%2Fworkspace%2Fa%20b.txt.
 */
const fileAddress = (link: string, path: string) =>
  endpoint(link, `files?path=${encodeURIComponent(normalizeSandboxFilePath(path))}`)

async function readFile<T>(
  link: string,
  path: string,
  token: string,
  readBody: (response: Response) => Promise<T>,
): Promise<T> {
  if (!isDataLinkReady(link)) throw new SandboxFileError('NOT_READY', SANDBOX_DATA_LINK_MISSING)
  try {
    const response = await fetch(fileAddress(link, path), { headers: tokenHeader(token) })
    // The await keeps a body that breaks off midway inside this try, so it is classed as a
    // transport error as well.
    if (response.ok) return await readBody(response)
    // The unread body is given up so that it doesn't hold on to the connection.
    await response.body?.cancel()
    if (response.status === 404) throw new SandboxFileError('NOT_FOUND', '文件不存在或已被删除')
    // A 503 becomes UPSTREAM, which has a retry planned; a 403 becomes UNKNOWN, which has none.
    const code = response.status >= 500 ? 'UPSTREAM' : 'UNKNOWN'
    throw new SandboxFileError(code, `文件获取失败（${response.status}）`)
  } catch (error) {
    // Errors made above keep their code; what fetch or readBody threw gets one here.
    throw error instanceof SandboxFileError ? error : toTransportError(error)
  }
}

export const getSandboxFileContent = (link: string, path: string, token: string) =>
  readFile(link, path, token, async (response) =>
    decodeText(new Uint8Array(await response.arrayBuffer())),
  )

export const getSandboxFileBinary = (link: string, path: string, token: string) =>
  readFile(link, path, token, async (response) => Buffer.from(await response.arrayBuffer()))

/** Keeps a file of any size on this machine. */
export const saveSandboxFile = (
  link: string,
  path: string,
  token: string,
  target: string,
  options?: WriteOptions,
) => readFile(link, path, token, (response) => saveReply(response, target, options))

/** The data plane's answer unchanged, for players and previews that ask for ranges. */
export async function openSandboxFileStream(
  link: string,
  path: string,
  token: string,
  range?: string,
): Promise<Response> {
  requireDataLink(link)
  const tag = `[sandbox-file][openStream] ${normalizeSandboxFilePath(path)}`
  hostLog.info(`${tag} range=${range ?? ''}`)
  const response = await fetch(fileAddress(link, path), {
    // Its length and ranges are passed on, so they must be those of the file.
    headers: { ...tokenHeader(token), 'accept-encoding': 'identity', ...(range && { range }) },
  })
  hostLog.info(`${tag} status=${response.status} length=${response.headers.get('content-length')}`)
  // The status is not checked, so a 404 or 416 reaches the caller as a response and not as an
  // error.
  return response
}

export async function writeSandboxFile(
  link: string,
  path: string,
  content: Uint8Array | string,
  token: string,
): Promise<void> {
  requireDataLink(link)
  const target = normalizeSandboxFilePath(path)
  const form = new FormData()
  const part = new Blob([content as BlobPart], { type: 'application/octet-stream' })
  // The form needs a file name, but the place of the file comes from the path in the address.
  form.append('file', part, target.split('/').pop() || 'file')
  const response = await fetch(`${fileAddress(link, path)}&username=root`, {
    method: 'POST',
    headers: tokenHeader(token),
    body: form,
  })
  await response.body?.cancel()
  if (!response.ok) throw new Error(`文件写入失败（${response.status}）`)
}
