import { resolveGenerateError } from '../../../../shared/errors/generateError'
import type { HttpFailure } from '../cloud/timedRequest'
import { normalizeSandboxError, resolveSandboxFailure } from '../sandboxFailure'

const HTTP_FAILURE_TTL_MS = 60_000
const SHOWN_BODY_LENGTH = 200

/** A server that answered with a failure says more than what broke after it. */
function preferHttpFailure(error: unknown, last?: HttpFailure): unknown {
  // An answer that the agent broke off has its own reason, also after a failed attempt.
  if ((error as { stopReason?: string })?.stopReason) return error
  if (!last || Date.now() - last.at >= HTTP_FAILURE_TTL_MS || last.status < 500) return error
  const body = last.body.trim().slice(0, SHOWN_BODY_LENGTH)
  const text = `沙箱服务异常：接口返回状态码 ${last.status}${body && `，body: ${body}`}`
  const fields = { code: last.status, status: last.status, isSandboxHttpError: true }
  return Object.assign(new Error(text), fields)
}

/** Finds out why an attempt failed. A refused sign-in, which `token` names, is announced. */
export function explainFailure(thrown: unknown, token: string, lastHttpFailure?: HttpFailure) {
  const error = normalizeSandboxError(preferHttpFailure(thrown, lastHttpFailure))
  const resolution = resolveGenerateError(error)
  resolveSandboxFailure(error, { source: 'one-shot', token, preResolved: resolution })
  const { errorType: category, rawMessage, reason } = resolution
  return { error, category, text: rawMessage || reason }
}
