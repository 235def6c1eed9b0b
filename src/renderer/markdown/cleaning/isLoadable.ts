type Kind = 'img-src' | 'media-src'

const policies = new Map<Kind, string[]>()

/** The page's own policy says it; asking first keeps refusals out of its log. */
function sourcesOf(kind: Kind): string[] {
  const known = policies.get(kind)
  if (known) return known
  const meta = document.querySelector('meta[http-equiv="Content-Security-Policy"]')
  const directives = (meta?.getAttribute('content') ?? '').split(';')
  const directive = directives.find((text) => text.trim().startsWith(`${kind} `)) ?? '* *'
  const sources = directive.trim().split(/\s+/).slice(1)
  policies.set(kind, sources)
  return sources
}

/** Whether the page may load a picture, a film or a sound from there. */
export function isLoadable(address: string, kind: Kind = 'img-src'): boolean {
  if (!URL.canParse(address, location.href)) return false
  const { protocol, origin } = new URL(address, location.href)
  const isMatch = (source: string) =>
    source === '*' ||
    source === protocol ||
    source === origin ||
    (source === "'self'" && origin === location.origin)
  return sourcesOf(kind).some(isMatch)
}
