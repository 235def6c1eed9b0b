/*
 * Appends a masked JSON line for a request to logs/http.log under the working directory, if the
 * environment switches this on. Switch and path are worked out at each call, so a change takes
 * effect at once. The result tells whether a line was written; a file error gives false, so it
 * cannot stop the request.
 */
import { appendFileSync, mkdirSync } from 'node:fs'
import path from 'node:path'
import { maskSecrets } from './secretMasking'

/**
 * URL.hostname keeps the brackets of an IPv6 address, so '[::1]' is the form that matches.
 */
const LOCAL_HOSTS = ['127.0.0.1', 'localhost', '::1', '[::1]']

const isHttpAuditEnabled = () =>
  process.env.NODE_ENV === 'development' || process.env.CORVALE_HTTP_AUDIT === '1'

const resolveAuditLogPath = () => path.join(process.cwd(), 'logs', 'http.log')

/**
 * canParse goes first because new URL throws on bad text; such text counts as 'cloud'.
 */
const classifyProvider = (url: string) =>
  URL.canParse(url) && LOCAL_HOSTS.includes(new URL(url).hostname) ? 'local' : 'cloud'

const buildAuditEntry = (url: string, method = 'GET', scene = '') => ({
  url: maskSecrets(url),
  method: method.toUpperCase(),
  provider: classifyProvider(url),
  scene,
  ts: new Date().toISOString(),
})

/** One line for each request, for whoever checks what the program sends where. */
export function auditHttpRequest(url: string, method?: string, scene?: string): boolean {
  if (!isHttpAuditEnabled()) return false
  try {
    const file = resolveAuditLogPath()
    mkdirSync(path.dirname(file), { recursive: true })
    appendFileSync(file, `${JSON.stringify(buildAuditEntry(url, method, scene))}\n`)
    return true
  } catch {
    return false
  }
}
