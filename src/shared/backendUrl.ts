/**
 * The address of a backend path. The configured base ends in the gateway's prefix `/zobrin`, which many
 * paths name as well; it then stands once.
 */
export function backendUrl(base: string, path: string): string {
  if (/^https?:\/\//i.test(path)) return path
  const rooted = path.startsWith('/') ? path : `/${path}`
  const trimmed = base.replace(/\/+$/, '')
  return (rooted.startsWith('/zobrin/') ? trimmed.replace(/\/zobrin$/, '') : trimmed) + rooted
}
