/*
 * Takes a request of the page, has its target judged, sends it through mainHttpRequest and reports
 * a 401 as an expired sign-in. The check has to happen here, because mainHttpRequest itself judges
 * redirect targets only.
 */
import type { HttpRequestParams, HttpResponse } from '../../../shared/http'
import { hostLog } from '../log/hostLog'
import { markAuthExpired } from './authExpired'
import { mainHttpRequest } from './mainHttpRequest'
import { checkOutboundUrlResolved } from './outboundGuard'
import { PAGE_REQUEST_LABEL } from './requestLog'

/**
 * No such header, or one without a value, gives '', which markAuthExpired ignores.
 */
const tokenOf = (headers: HttpRequestParams['headers']) =>
  Object.entries(headers ?? {}).find(([name]) => /^(authorization|token)$/i.test(name))?.[1] ?? ''

/** Requests of the page. Label and time limit are the host's own. */
export const httpService = {
  async request(params: HttpRequestParams): Promise<HttpResponse> {
    // Naming the fields keeps out a label or timeoutMs that the page may have added. Missing
    // params leave url undefined, which the guard refuses with a reason.
    const { url, method, headers, body, responseType, authScope } = params ?? {}
    const check = await checkOutboundUrlResolved(url)
    if (!check.ok) {
      hostLog.error(`[HTTP][${PAGE_REQUEST_LABEL}] 拦截非法目标: ${check.reason}`)
      return { status: 400, error: check.reason }
    }
    const label = PAGE_REQUEST_LABEL
    const result = await mainHttpRequest({ url, method, headers, body, responseType, label })
    if (result.status === 401 && authScope !== 'inspiration')
      markAuthExpired(PAGE_REQUEST_LABEL, tokenOf(headers))
    return result
  },
}
