/*
 * Classes failed file requests by code and repeats an operation as often as its code allows.
 * toTransportError gives a code to what fetch throws, and withSandboxFileRetry looks up the wait
 * for that code and attempt.
 */
import { setTimeout as wait } from 'node:timers/promises'

type SandboxFileErrorCode =
  'UPSTREAM' | 'NETWORK' | 'ABORTED' | 'NOT_READY' | 'NOT_FOUND' | 'UNKNOWN'

const SANDBOX_FILE_ERROR_NAME = 'SandboxFileError'

/** Milliseconds before each retry; a gateway that already fails gets only one more request. */
const RETRY_PLANS: Record<SandboxFileErrorCode, number[]> = {
  UPSTREAM: [400],
  NETWORK: [300, 1000],
  ABORTED: [300, 1000],
  NOT_READY: [],
  NOT_FOUND: [],
  UNKNOWN: [],
}

const JITTER_RATIO = 0.3

export class SandboxFileError extends Error {
  override readonly name = SANDBOX_FILE_ERROR_NAME
  constructor(
    readonly code: SandboxFileErrorCode,
    message: string,
    cause?: unknown,
  ) {
    super(message, cause === undefined ? undefined : { cause })
  }
}

/**
 * Node and undici put these codes on the cause of a failed fetch, not on the error itself.
 */
const TRANSPORT_CODE = /^(ECONNRESET|ECONNREFUSED|ETIMEDOUT|ENOTFOUND|EAI_AGAIN|EPIPE|UND_ERR_\w+)$/

export function toTransportError(error: unknown): SandboxFileError {
  const { name = '', message = String(error), cause } = error as Error
  const code = String((cause as { code?: unknown } | undefined)?.code ?? '')
  // Tested before the network codes, so an aborted request stays ABORTED whatever its cause says.
  if (name === 'AbortError' || /aborted|terminated/i.test(message))
    return new SandboxFileError('ABORTED', message, error)
  if (TRANSPORT_CODE.test(code) || /fetch failed/i.test(message))
    return new SandboxFileError('NETWORK', message, error)
  return new SandboxFileError('UNKNOWN', message, error)
}

/**
 * Spreads the delay by 30% either way: 1000 becomes 700 to 1300.
 */
const jitter = (delay: number) =>
  Math.round(delay * (1 - JITTER_RATIO + Math.random() * 2 * JITTER_RATIO))

export async function withSandboxFileRetry<T>(operation: () => Promise<T>): Promise<T> {
  for (let attempt = 0; ; attempt++)
    try {
      return await operation()
    } catch (error) {
      // NETWORK waits about 300, then about 1000, and the third failure finds no entry and is
      // thrown. An error without a known code has no plan and is thrown at once.
      const delay = RETRY_PLANS[(error as SandboxFileError).code]?.[attempt]
      if (delay === undefined) throw error
      await wait(jitter(delay))
    }
}
