import type { TaskType } from '../../taskType'
import { isBrowserOffline, NETWORK_ERROR_CODE, toFriendlyErrorMessage } from '../networkErrors'
import { NETWORK_OFFLINE_MESSAGE } from '../networkRules'
import { SANDBOX_READONLY_FS_CODE } from '../readonlySandbox'
import { actionOf } from './actions'
import type { TurnErrorChain } from './chain'
import type { ErrorAction, TurnErrorDeps } from './types'

export const SEND_FAILED_MESSAGE = '发送失败，请稍后重试'

export interface CaughtErrorResult {
  message: string
  code?: string
  action?: ErrorAction
  /** The conversation's sandbox can no longer write and must be replaced. */
  isReadonlyFs: boolean
}

/** What a failed send shows. */
export function resolveCaughtError(
  { t }: TurnErrorDeps,
  chain: TurnErrorChain,
  error: unknown,
  fallback = SEND_FAILED_MESSAGE,
  provider?: TaskType,
): CaughtErrorResult {
  const known = chain.resolveTurnError({ error, provider })?.descriptor
  if (known) {
    const { message, code, action } = known
    return { message, code, action, isReadonlyFs: code === SANDBOX_READONLY_FS_CODE }
  }
  if (isBrowserOffline())
    return {
      message: NETWORK_OFFLINE_MESSAGE,
      code: NETWORK_ERROR_CODE,
      action: actionOf(t, 'retry'),
      isReadonlyFs: false,
    }
  return { message: toFriendlyErrorMessage(error, fallback), isReadonlyFs: false }
}
