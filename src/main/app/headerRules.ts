import type { HeaderRequest, ShellPage } from '../../shell'
import { getShell } from '../../shell'
import { getAppConfig } from '../services/config/appConfig'
import { assetHosts, storageHosts } from './deployment'

/** Replaces headers of any letter case. */
function withHeaders(headers: Record<string, string>, added: Record<string, string>) {
  const names = Object.keys(added).map((name) => name.toLowerCase())
  const kept = Object.entries(headers).filter(([name]) => !names.includes(name.toLowerCase()))
  return { ...Object.fromEntries(kept), ...added }
}

/** Headers that the object storage and the picture hosts expect, and leave to read their answers. */
export function installHeaderRules(mainPage: () => ShellPage | undefined): void {
  const { network } = getShell()
  network.addHeaderRules({
    hosts: storageHosts(),
    request({ headers }) {
      const site = `https://${getAppConfig().prlRedirectHost}`
      return withHeaders(headers, { Referer: `${site}/`, Origin: site })
    },
    response({ headers, page, origin }: HeaderRequest) {
      if (!page || page !== mainPage()) return undefined
      return withHeaders(headers, {
        'Access-Control-Allow-Origin': origin,
        'Access-Control-Allow-Methods': 'GET, HEAD, OPTIONS',
        'Access-Control-Expose-Headers': 'Content-Length, Content-Type, Content-Range',
      })
    },
  })
  network.addHeaderRules({
    hosts: assetHosts(),
    request: ({ headers, resourceType, url }) =>
      resourceType === 'image'
        ? withHeaders(headers, { Referer: `https://${new URL(url).hostname}/` })
        : undefined,
  })
}
