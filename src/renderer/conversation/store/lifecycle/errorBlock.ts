/*
 * Builds the block that shows a failure in a turn, leaving out optional fields that are empty.
 */
import type { ErrorAction } from '../../../../shared/errors/turn'
import type { ErrorBlockRecord } from '../../chatTurn'
import { genBlockId } from '../ids'

export interface ShownError {
  message: string
  detail?: string
  rawMessage?: string
  code?: string
  action?: ErrorAction
  actions?: ErrorAction[]
}

/**
 * A caller can pass the time at which a stored failure happened; without one the block is dated
 * now.
 */
export const errorBlock = (
  { message, detail, rawMessage, code, action, actions }: ShownError,
  createdAt = Date.now(),
): ErrorBlockRecord => ({
  id: genBlockId(),
  type: 'error',
  message,
  ...(detail && { detail }),
  ...(rawMessage && { rawMessage }),
  ...(code && { code }),
  ...(action && { action }),
  ...(actions?.length && { actions }),
  createdAt,
})
