import { VIEW_ORIGIN } from './webViews'

const POLICY = /(<meta[^>]+Content-Security-Policy[^>]+content=")([^"]+)(")/i

/** Lets a page's security policy name our schemes, each beside the form that carries it, and views. */
export function widenPolicy(html: string, schemes: string[]): string {
  return html.replace(POLICY, (_, before: string, policy: string, after: string) => {
    const widened = schemes.reduce(
      (text, scheme) =>
        text.replace(
          new RegExp(`(\\s${scheme}:)(?=[\\s;]|$)`, 'g'),
          `$1 http://${scheme}.localhost http://*.${scheme}.localhost`,
        ),
      policy,
    )
    return before + widened.replace(/\bframe-src /, `$&${VIEW_ORIGIN} `) + after
  })
}
