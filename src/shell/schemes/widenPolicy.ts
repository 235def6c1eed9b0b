import { VIEW_ORIGIN } from './webViews'

const POLICY = /(<meta[^>]+Content-Security-Policy[^>]+content=")([^"]+)(")/i

/**
 * Lets a page's security policy name our schemes, each beside the form that carries it, views, and
 * the sites that the host allows.
 */
export function widenPolicy(html: string, schemes: string[], scriptOrigins: string[] = []): string {
  return html.replace(POLICY, (_, before: string, policy: string, after: string) => {
    const widened = schemes.reduce(
      (text, scheme) =>
        text.replace(
          new RegExp(`(\\s${scheme}:)(?=[\\s;]|$)`, 'g'),
          `$1 http://${scheme}.localhost http://*.${scheme}.localhost`,
        ),
      policy,
    )
    const allowed = scriptOrigins.map((origin) => `${origin} `).join('')
    return (
      before +
      widened
        .replace(/\b(script|frame)-src /g, `$&${allowed}`)
        .replace(/\bframe-src /, `$&${VIEW_ORIGIN} `) +
      after
    )
  })
}
