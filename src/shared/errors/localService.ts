import { someErrorText } from './errorNodes'

export const LOCAL_SERVICE_ERROR_CODE = 'local_service_error'
export const LOCAL_SERVICE_ERROR_MESSAGE = '本地服务异常，请稍后重试或重启客户端'

/** Failures of the runtime on the user's own machine: no change of the network mends them. */
const LOCAL_SERVICE_PATTERNS = [
  /\bRPC\s+[A-Za-z0-9_$./-]+\s*(?:请求失败|返回非 JSON)/,
  /zuv\s+host/i,
  /zuv\s*运行时/,
  /host\s*(?:进程)?(?:异常退出|已自动重启|已重启)/i,
  /本地服务(?:异常|不可用)/,
  /mux 认证失效/,
  // The user's own model service may run here too, and is another matter.
  /(?<!模型服务：connect )ECONNREFUSED[\s\S]{0,40}127\.0\.0\.1|127\.0\.0\.1:\d+[\s\S]{0,40}ECONNREFUSED/,
]

export const isLocalServiceErrorText = (text: string | undefined): boolean =>
  Boolean(text) && LOCAL_SERVICE_PATTERNS.some((pattern) => pattern.test(text!))

export const isLocalServiceError = (error: unknown): boolean =>
  someErrorText(error, isLocalServiceErrorText, (code) => code === LOCAL_SERVICE_ERROR_CODE)

export function toLocalServiceError(error: unknown): Error {
  if (error instanceof Error && (error as { code?: unknown }).code === LOCAL_SERVICE_ERROR_CODE)
    return error
  return Object.assign(new Error(LOCAL_SERVICE_ERROR_MESSAGE, { cause: error }), {
    name: 'LocalServiceError',
    code: LOCAL_SERVICE_ERROR_CODE,
  })
}
