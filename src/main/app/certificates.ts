import { getShell } from '../../shell'
import { isDevMode } from '../services/config/devMode'
import { hostLog } from '../services/log/hostLog'

const LOOPBACK = ['127.0.0.1', 'localhost', '::1', '[::1]']

/** For developers who run the backend on their own machine with a certificate of their own. */
const allowsLoopbackCertificates = () =>
  isDevMode() && process.env.QUENLOFT_ALLOW_LOOPBACK_CERTIFICATES === '1'

function judgeCertificate({ url, error }: { url: string; error: string }): boolean {
  if (!URL.canParse(url)) return false
  const { hostname, host, pathname } = new URL(url)
  if (allowsLoopbackCertificates() && LOOPBACK.includes(hostname)) {
    hostLog.warn(`[SSL] 放行证书错误: ${host}${pathname} (${error})`)
    return true
  }
  hostLog.error(`[SSL] 证书错误(未放行): ${host} - ${error}`)
  return false
}

export const refuseBadCertificates = () => getShell().app.on('certificate-error', judgeCertificate)
