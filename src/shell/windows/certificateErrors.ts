import type { Session } from '../browser/connection'

export type CertificateJudge = (details: { url: string; error: string }) => boolean

/** The host decides about bad certificates; the browser's own page offers to go on all the same. */
export async function judgeCertificates(session: Session, accepts: CertificateJudge) {
  session.on('Security.certificateError', ({ eventId, errorType, requestURL }) => {
    const action = accepts({ url: requestURL, error: errorType }) ? 'continue' : 'cancel'
    void session.send('Security.handleCertificateError', { eventId, action }).catch(() => {})
  })
  await session.send('Security.enable')
  await session.send('Security.setOverrideCertificateErrors', { override: true })
}
