import type { ModelTrouble } from '../../../src/shared/errors/modelTrouble'
import { reasonWithoutKey } from '../answer/keyFilter'
import { troubleOf } from './meanings'
import { readRefusal } from './readRefusal'
import type { Refusal } from './readRefusal'
import { connectionReason, failureText } from './reasons'

/** A request for an answer that came to nothing. */
export class ModelFailure extends Error {
  /** Goes along to the page. */
  readonly trouble: ModelTrouble

  constructor(
    message: string,
    readonly refusal: Refusal,
  ) {
    super(message)
    this.trouble = troubleOf(refusal.meaning)
  }
}

interface Reported {
  statusCode?: number
  responseBody?: string
  responseHeaders?: Record<string, string>
  /** What came in place of a piece of the answer. */
  value?: unknown
}

/** What the library reports of a refused request, or of an error inside an answer. */
export function toFailure(reported: unknown): ModelFailure {
  if (reported instanceof ModelFailure) return reported
  const { statusCode, responseBody, responseHeaders, value } = (reported ?? {}) as Reported
  const text = failureText(reported)
  const refusal =
    responseBody === undefined
      ? readRefusal(value ?? (reported instanceof Error ? reported.message : reported))
      : readRefusal(responseBody, statusCode, responseHeaders)
  return new ModelFailure(text, refusal)
}

export const endless = () =>
  new ModelFailure('模型的回答没有尽头，已停止接收', { meaning: 'no answer' })

export const notUnderstood = (record: unknown) =>
  new ModelFailure(`无法识别模型服务的回答：${JSON.stringify(record)}`, { meaning: 'no answer' })

export const unreachable = (error: unknown) =>
  new ModelFailure(connectionReason(error), { meaning: 'unreachable' })

/** Services like to repeat the key that they refuse. */
export function failureWithoutKey(error: unknown, key: string): Error {
  const message = reasonWithoutKey((error as Error).message, key)
  return error instanceof ModelFailure
    ? new ModelFailure(message, error.refusal)
    : new Error(message)
}
