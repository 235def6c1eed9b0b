/**
 * Defines the coded errors of a rollback and sorts the errors that backend calls throw. Callers
 * classify a caught value with the two tests, then raise the matching coded error with the
 * original as its cause. The codes are a contract: the page and the rollback code compare them, so
 * renaming one breaks both.
 */
const SHAPES = {
  unsupported: ['RecreateUnsupportedError', 'restore_unsupported'],
  failed: ['RecreateFailedError', 'restore_failed'],
  inDoubt: ['RecreateInDoubtError', 'restore_timeout'],
  busy: ['RecreateBusyError', 'recreate_in_progress'],
} as const

const TEXTS = {
  unsupported: '当前版本暂不支持回滚到历史版本',
  failed: '回滚结果缺少连接信息，请稍后重试',
  inDoubt: '回滚可能仍在进行中，请稍后在会话中确认；如需重试请等待 30 秒',
  busy: '会话正在恢复到其他版本，请稍后重试',
} as const

export const RECONNECT_FAILED = '回滚已完成，但重新连接沙箱失败，请稍后重试'

/** The page tells these apart by their codes. */
export function recreateError(kind: keyof typeof SHAPES, message?: string, cause?: unknown): Error {
  // The result is a plain Error with name and code assigned, so it has to be recognised by its
  // code, not by instanceof.
  const [name, code] = SHAPES[kind]
  return Object.assign(new Error(message ?? TEXTS[kind], { cause }), { name, code })
}

interface Fields {
  message?: unknown
  code?: unknown
  status?: unknown
}

/** The backend has no checkpoint service; a missing sandbox or session is another matter. */
export function isUnsupportedError(error: unknown): boolean {
  if (typeof error !== 'object' || !error) return false
  const { message, code, status } = error as Fields
  const text = typeof message === 'string' ? message.toLowerCase() : ''
  // Must run before the 404 test: status 404 with '沙箱不存在' means that this sandbox is gone, not
  // that the service is absent.
  if (/沙箱|会话|sandbox|conversation|session/.test(text)) return false
  // A missing status or code becomes NaN and doesn't match, while the text '404' does.
  return Number(status) === 404 || Number(code) === 404 || /404|not found/.test(text)
}

export function isTimeoutError(error: unknown): boolean {
  if (typeof error !== 'object' || !error) return false
  const { message, code } = error as Fields
  const codeText = typeof code === 'string' ? code : ''
  // 'ETIMEDOUT' has no 'timeout' in it, hence the separate 'timedout' pattern.
  return /timeout|timedout/i.test(codeText) || /timeout|timed out|timedout/i.test(String(message))
}
