import path from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { decoded } from '../../shared/decoded'
import { schemeAddresses } from '../inPage/schemeAddresses'

/** Origin that carries the page's files. Nothing listens there; the layer answers in its place. */
export const PAGE_ORIGIN = 'http://page.localhost'

/**
 * The browser grants a fixed secure origin only to web addresses, so `file:` and the program's own
 * schemes travel as `http://<host>.<scheme>.localhost/`. Host and page never see that form.
 */
export function createAddresses(appRoot: string) {
  let schemes: string[] = []
  /** Origin of a development server, whose pages take the place of the built ones. */
  let pageServer = ''
  let translation = schemeAddresses(schemes)

  return {
    register(names: string[]): void {
      schemes = [...schemes, ...names]
      translation = schemeAddresses(schemes)
    },
    schemes: () => schemes,
    takePagesFrom: (origin: string) => void (pageServer = origin),
    pageServer: () => pageServer,

    /** `file:` below the application's root, or one of our schemes, in the form the browser loads. */
    toCarrier(url: string): string {
      if (pageServer && url.startsWith(`${pageServer}/`))
        return PAGE_ORIGIN + url.slice(pageServer.length)
      if (!url.startsWith('file:')) return translation.carry(url)
      const { hash, search } = new URL(url)
      const relative = path.relative(appRoot, fileURLToPath(url.split(/[?#]/)[0]!))
      const encoded = relative.split(path.sep).map(encodeURIComponent).join('/')
      return `${PAGE_ORIGIN}/${encoded}${search}${hash}`
    },

    fromCarrier(url: string): string {
      if (!url.startsWith(`${PAGE_ORIGIN}/`)) return translation.restore(url)
      if (pageServer) return pageServer + url.slice(PAGE_ORIGIN.length)
      const { pathname, search, hash } = new URL(url)
      const file = path.join(appRoot, decoded(pathname))
      return pathToFileURL(file).href + search + hash
    },

    /** True for an address that the layer answers itself. */
    isOwn: (url: string) =>
      url.startsWith(`${PAGE_ORIGIN}/`) ||
      (pageServer !== '' && url.startsWith(`${pageServer}/`)) ||
      translation.carry(url) !== url ||
      translation.restore(url) !== url,
  }
}

export type Addresses = ReturnType<typeof createAddresses>
