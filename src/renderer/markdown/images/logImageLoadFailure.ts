/*
 * Logs a failed picture with its kind, its shortened address and its full length.
 */
import { isWorkspaceImagePath } from './imageAddress'

/**
 * The first match wins, so `/workspace/a.png` is a workspace path and only other paths with a
 * leading slash are root-relative.
 */
const KINDS: [test: (url: string) => boolean, kind: string][] = [
  [(url) => /^https?:\/\//i.test(url), 'http'],
  [isWorkspaceImagePath, 'workspace-path'],
  [(url) => url.startsWith('file://'), 'file'],
  [(url) => url.startsWith('app://'), 'app'],
  [(url) => url.startsWith('data:'), 'data'],
  [(url) => url.startsWith('blob:'), 'blob'],
  [(url) => url.startsWith('/'), 'root-relative'],
]

/** Signed addresses are secrets, so their query stays out of the log. */
export function logImageLoadFailure(url: string): void {
  const kind = KINDS.find(([test]) => test(url))?.[1] ?? 'unknown'
  // The limit also keeps long data addresses from filling the log.
  const shown = url.split('?')[0]!.slice(0, 200)
  const query = url.includes('?') ? 'with a query' : 'without a query'
  console.warn(`[MdImage] image load failed: ${shown} (${kind}, ${url.length} long, ${query})`)
}
