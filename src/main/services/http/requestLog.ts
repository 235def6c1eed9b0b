import type { HttpRequestParams } from '../../../shared/http'
import { hostLog, isLogged } from '../log/hostLog'
import { maskSecrets } from './secretMasking'

/** Requests of the page; their debug lines would drown the others. */
export const PAGE_REQUEST_LABEL = 'ipc-proxy'

export interface Cause {
  code?: string
  syscall?: string
  message?: string
}

/** What the log is told of one request, from its start on. */
export function createRequestLog({ url, method = 'GET', label = '' }: HttpRequestParams) {
  const requestId = Math.random().toString(36).slice(2, 8)
  const tag = `[HTTP]${label && `[${label}]`}[${requestId}]`
  const started = Date.now()
  const elapsed = () => Date.now() - started
  const address = () => `${method} ${maskSecrets(url)}`

  return {
    requestId,
    tag,
    elapsed,
    address,
    /** Only a line that somebody will see is put together, and its failure is nobody else's. */
    debug(line: () => string): void {
      if (label === PAGE_REQUEST_LABEL || !isLogged('debug')) return
      try {
        hostLog.debug(`${tag} ${line()}`)
      } catch (error) {
        hostLog.warn(`${tag} 无法记录请求:`, error)
      }
    },
    failed(message: string, cause?: Cause): void {
      const origin = cause && [cause.code, cause.syscall, cause.message].filter(Boolean).join(' ')
      const reason = `${message}${origin ? ` | cause=${origin}` : ''}`
      hostLog.error(`${tag} ✘ ${address()} FAILED (${elapsed()}ms) ${reason}`)
    },
  }
}

export type RequestLog = ReturnType<typeof createRequestLog>
