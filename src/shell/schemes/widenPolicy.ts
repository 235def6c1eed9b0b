import { VIEW_ORIGIN } from './webViews'

const POLICY = /(<meta[^>]+Content-Security-Policy[^>]+content=")([^"]+)(")/i

/** Origins of other sites from which the program's pages may load. */
export interface AllowedSites {
  /** Scripts, and the frames that these open. */
  scripts: string[]
  /** Pages may also read them. */
  images: string[]
}

/**
 * Lets a page's security policy name our schemes, each beside the form that carries it, views, and
 * the sites that the host allows.
 */
export function widenPolicy(html: string, schemes: string[], sites: AllowedSites): string {
  return html.replace(POLICY, (_, before: string, policy: string, after: string) => {
    const widened = schemes.reduce(
      (text, scheme) =>
        text.replace(
          new RegExp(`(\\s${scheme}:)(?=[\\s;]|$)`, 'g'),
          `$1 http://${scheme}.localhost http://*.${scheme}.localhost`,
        ),
      policy,
    )
    const list = (origins: string[]) => origins.map((origin) => `${origin} `).join('')
    return (
      before +
      widened
        .replace(/\b(script|frame)-src /g, `$&${list(sites.scripts)}`)
        .replace(/\b(img|connect)-src /g, `$&${list(sites.images)}`)
        .replace(/\bframe-src /, `$&${VIEW_ORIGIN} `) +
      after
    )
  })
}
