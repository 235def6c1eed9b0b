/*
 * Translates the address of an attachment into an absolute path on this machine, choosing the
 * reading by the scheme: file, canvas asset, preview, or else a plain path taken from the
 * session's workspace. It works on the text alone and doesn't look at the disk. A path it answers
 * may lie outside the session's folders, as "..%2F" climbs once decoded, so readAttachmentBytes
 * checks the place before it reads.
 */
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { decoded } from '../../../../shared/decoded'

const CANVAS_ASSET_HOST = 'canvas-asset'

/** Folders that a session's attachments may lie in. */
export interface ReadContext {
  /** The session's workspace. */
  cwd: string
  /** 0 for a task. */
  canvasId: number
  canvasAssetsRoot: string
}

const parse = (address: string) => (URL.canParse(address) ? new URL(address) : undefined)

function canvasAsset(address: string, root: string): string | undefined {
  const url = parse(address)
  // The leading slashes must go, or path.resolve would drop the root: "/7/board.png" becomes
  // "7/board.png" below it.
  const relative = decoded(url?.pathname ?? '').replace(/^\/+/, '')
  return url?.host === CANVAS_ASSET_HOST && relative ? path.resolve(root, relative) : undefined
}

function previewedFile(address: string, cwd: string): string | undefined {
  const url = parse(address)
  const name = url?.host === 'media' && url.searchParams.get('p')
  return name ? path.resolve(cwd, name) : undefined
}

function fileAddress(address: string): string | undefined {
  try {
    return fileURLToPath(address)
  } catch {
    return undefined
  }
}

/** The file that an address means; undefined when it means none. */
export function resolveLocalFilePath(
  uri: string,
  { cwd, canvasAssetsRoot }: Pick<ReadContext, 'cwd' | 'canvasAssetsRoot'>,
): string | undefined {
  if (!uri || /^(?:data|https?|blob):/i.test(uri)) return undefined
  if (uri.startsWith('file://')) return fileAddress(uri)
  if (uri.startsWith('app://')) return canvasAsset(uri, canvasAssetsRoot)
  if (uri.startsWith('sandbox-file://')) return previewedFile(uri, cwd)
  return path.resolve(cwd, uri)
}
