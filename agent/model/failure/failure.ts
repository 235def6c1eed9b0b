import { reasonWithoutKey } from '../answer/keyFilter'
import { connectionReason, failureText } from './reasons'

/** What can be done about a failure: wait, look whether the network comes back, say or show less, or nothing. */
export type FailureKind =
  | 'hiccup'
  | 'unreachable'
  | 'too long'
  | 'too large'
  /** Something in the request, such as a picture, which each service refuses in words of its own. */
  | 'refused'
  | 'final'

export class ModelFailure extends Error {
  constructor(
    message: string,
    readonly kind: FailureKind,
    /** How long the service wants to be left alone. */
    readonly retryAfterMs = 0,
  ) {
    super(message)
  }
}

const TOO_LONG =
  /context[ _-]?(?:length|window|size|limit)|too long|input length|token (?:count|limit)|超长|上下文/i
/** Mostly for the pictures in it. */
const TOO_LARGE =
  /(?:request|payload|entity|body|image)\S*[ _](?:is |size )?(?:too[ _]large|exceeds)|(?:too many|at most \d+) image|图片.{0,6}超/i
const UNPAID = /quota|billing|(?<!load[ _-]?)balance(?!r)|credit|余额|欠费|额度/i
/** Services also speak of quotas and bills where only too much was asked of them for the moment. */
const MOMENTARY = /per[ _-]?(?:min|sec)|每(?:分钟|秒)|(?:in|after) [\d.]+ ?s/i
/** Errors inside an answer have no status of their own. */
const BUSY =
  /overload|rate.?limit|too many requests|unavailable|time.?out|timed out|internal|server.?error|busy|繁忙|稍后|\b5\d\d\b/i

function kindOf(status: number | undefined, text: string): FailureKind {
  if (UNPAID.test(text) && !MOMENTARY.test(text)) return 'final'
  if (status === 429 || status === 408 || (status ?? 0) >= 500) return 'hiccup'
  if (TOO_LONG.test(text)) return 'too long'
  if (status === 413 || TOO_LARGE.test(text)) return 'too large'
  if (status === 400 || status === 404 || status === 422) return 'refused'
  return status === undefined && BUSY.test(text) ? 'hiccup' : 'final'
}

/** Given in seconds, or as a date. */
function retryAfter({ 'retry-after': given }: Record<string, string> = {}): number {
  if (!given) return 0
  const seconds = Number(given)
  const ms = Number.isNaN(seconds) ? Date.parse(given) - Date.now() : seconds * 1000
  return Math.max(0, ms || 0)
}

interface Reported {
  statusCode?: number
  responseBody?: string
  responseHeaders?: Record<string, string>
}

/** What the library reports of a refused request, or of an error inside an answer. */
export function toFailure(reported: unknown): ModelFailure {
  if (reported instanceof ModelFailure) return reported
  const { statusCode, responseBody, responseHeaders } = (reported ?? {}) as Reported
  const status = responseBody === undefined ? undefined : statusCode
  const said = responseBody ?? JSON.stringify(reported) ?? ''
  const text = failureText(reported)
  return new ModelFailure(text, kindOf(status, `${text} ${said}`), retryAfter(responseHeaders))
}

export const endless = () => new ModelFailure('模型的回答没有尽头，已停止接收', 'final')

export const notUnderstood = (record: unknown) =>
  new ModelFailure(`无法识别模型服务的回答：${JSON.stringify(record)}`, 'final')

export const unreachable = (error: unknown) =>
  new ModelFailure(`无法连接模型服务：${connectionReason(error)}`, 'unreachable')

/** Services like to repeat the key that they refuse. */
export function failureWithoutKey(error: unknown, key: string): Error {
  const message = reasonWithoutKey((error as Error).message, key)
  return error instanceof ModelFailure
    ? new ModelFailure(message, error.kind, error.retryAfterMs)
    : new Error(message)
}
