import { extractBusinessError } from '../../../shared/businessError'
import type { HttpResponse } from '../../../shared/http'
import { getMainLocale } from '../config/hostLocale'
import { tMain } from '../config/hostTexts'
import { mainHttpRequest } from '../http/mainHttpRequest'
import { hostLog } from '../log/hostLog'
import { buildLoginUrl } from './authConfig'

type Reply = Record<string, any>

export const text = (key: string, values?: Record<string, string | number>) =>
  tMain(getMainLocale(), key, values)

export const postToGateway = (path: string, body: object, label: string) =>
  mainHttpRequest({
    url: buildLoginUrl(path),
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    label,
  })

const isSuccess = (status: number) => status >= 200 && status <= 299

function failWithStatus({ status, data, error }: HttpResponse, label: string): never {
  const statusText = text('auth.failedWithStatus', { label, status })
  throw new Error(extractBusinessError(data) || error || statusText)
}

export function unwrapOAuth2Result(result: HttpResponse, label: string): Reply {
  if (!isSuccess(result.status)) failWithStatus(result, label)
  const failure = extractBusinessError(result.data)
  if (failure) throw new Error(failure)
  return (result.data as Reply | undefined) ?? {}
}

export function unwrapLoginResult(result: HttpResponse, label: string): Reply {
  if (!isSuccess(result.status)) failWithStatus(result, label)
  const body = (result.data ?? {}) as Reply
  if (!body.Response) return body
  const failure = body.Response.Error?.Message
  if (failure) throw new Error(failure)
  return body.Response
}

/** The authorisation code, once the answer has proved to belong to this sign-in. */
export function parseCodeFromRedirectUrl(address: string, state: string, label: string): string {
  if (!address) throw new Error(text('auth.failedRedirectMissing', { label }))
  if (!URL.canParse(address)) throw new Error(text('auth.failedRedirectInvalid', { label }))
  const query = new URL(address).searchParams
  const returned = query.get('state') ?? ''
  if (returned !== state) {
    const [expected, got] = [state, returned].map((one) => `${one.slice(0, 8)}***`)
    hostLog.error(`[Auth] ${label} state 校验失败: expected=${expected} got=${got}`)
    throw new Error(text('auth.failedStateMismatch', { label }))
  }
  const code = query.get('code')
  if (code) return code
  const desc = query.get('error_description') || query.get('error')
  throw new Error(
    desc
      ? text('auth.failedWithDesc', { label, desc })
      : text('auth.failedRedirectNoCode', { label }),
  )
}
