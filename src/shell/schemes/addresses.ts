import path from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

/** Origin that carries the page's files. Nothing listens there; the layer answers in its place. */
export const PAGE_ORIGIN = 'http://page.localhost'

const CARRIER = /^http:\/\/([a-z][a-z0-9-]*)\.localhost(?=\/|$)/

/**
 * The browser grants a fixed secure origin only to web addresses, so `file:` and the program's own
 * schemes travel as `http://<scheme>.localhost/`. Host and page never see that form.
 */
export function createAddresses(appRoot: string) {
  return {
    /** `file:` below the application's root, or one of our schemes, in the form the browser loads. */
    toCarrier(url: string): string {
      if (url.startsWith('file:')) {
        const { hash, search } = new URL(url)
        const relative = path.relative(appRoot, fileURLToPath(url.split(/[?#]/)[0]!))
        const encoded = relative.split(path.sep).map(encodeURIComponent).join('/')
        return `${PAGE_ORIGIN}/${encoded}${search}${hash}`
      }
      return url.replace(/^([a-z][a-z0-9-]*):\/\//, (whole, scheme: string) =>
        /^(https?|wss?|data|blob)$/.test(scheme) ? whole : `http://${scheme}.localhost/`,
      )
    },

    fromCarrier(url: string): string {
      const scheme = CARRIER.exec(url)?.[1]
      if (!scheme) return url
      const rest = url.slice(`http://${scheme}.localhost`.length)
      if (scheme !== 'page') return `${scheme}://${rest.slice(1)}`
      const { pathname, search, hash } = new URL(url)
      const file = path.join(appRoot, decodeURIComponent(pathname))
      return pathToFileURL(file).href + search + hash
    },
  }
}

export type Addresses = ReturnType<typeof createAddresses>

/** Lets a page's security policy name our schemes: each gets its carrier beside it. */
export function widenPolicy(html: string, schemes: string[]): string {
  return html.replace(
    /(<meta[^>]+Content-Security-Policy[^>]+content=")([^"]+)(")/i,
    (...match) => {
      const [, before, policy, after] = match as unknown as [string, string, string, string]
      const widened = schemes.reduce(
        (text, scheme) =>
          text.replace(new RegExp(`(\\s)${scheme}:(?=[\\s;]|$)`, 'g'), (found) => {
            return `${found} http://${scheme}.localhost`
          }),
        policy,
      )
      return before + widened + after
    },
  )
}
