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

/** Parameters without a value are left out. */
export function withQuery(address: string, parameters: object = {}): string {
  const query = Object.entries(parameters)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map((pair) => pair.map((part) => encodeURIComponent(String(part))).join('='))
    .join('&')
  return query ? `${address}${address.includes('?') ? '&' : '?'}${query}` : address
}
