export interface HttpRequestParams {
  url: string
  method?: string
  /** A header without a value is not sent. */
  headers?: Record<string, string | null | undefined>
  body?: string
  /** Accepted and ignored. */
  credentials?: unknown
  /** Until the response headers arrive; 15 s when absent. */
  timeoutMs?: number
  /** Short name of the call for logs and reports. */
  label?: string
  responseType?: 'auto' | 'base64'
  /** "inspiration" keeps a refusal from counting as an expired sign-in. */
  authScope?: string
}

/** A request never throws: failures are a status with an error text. */
export interface HttpResponse<T = unknown> {
  status: number
  data?: T
  error?: string
  /** Nobody waited for the reply any longer: the request may still be carried out. */
  isLate?: true
}

const PASSING_REFUSALS = new Set([401, 408, 425, 429])

/** Whoever asks the same later may get another answer. Business codes of these numbers mean the same. */
export const mayPass = (status: number): boolean =>
  PASSING_REFUSALS.has(status) || (status >= 500 && status < 600)

/** Whoever asks the same again is refused again. */
export const isLastingRefusal = (status: number): boolean => status >= 400 && !mayPass(status)

/** The backend's reply of business requests; code 0 is success. */
export interface BusinessEnvelope<T = unknown> {
  code: number
  data?: T
  msg?: string
}
