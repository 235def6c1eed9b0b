/*
 * Turns sandbox failures into errors that a user can read, and leaves a sandbox whose file system
 * has become read-only. Both rethrow functions check for a full disk first, then for failures of
 * the local service; the cloud one goes on to network errors and throws the rest as they are,
 * normalized. Recovery takes the session, reports it, forgets the chat's sandbox id and
 * disconnects.
 */
import {
  createSandboxReadonlyFsError,
  extractErrorText,
  isLocalServiceError,
  isNetworkError,
  isSandboxReadonlyFsError,
  NETWORK_ERROR_CODE,
  normalizeThrownError,
  toFriendlyErrorMessage,
  toLocalServiceError,
} from '../../../shared/errors'
import { hostLog } from '../log/hostLog'
import { reportBusiness } from '../report'
import { clearChatSandboxId, getChatSandboxId } from './coords/coordStore'
import { takeSession } from './sessionRegistry'
import { DEFAULT_SESSION_KEY } from './sessionKey'

/** The system only names its own code for it. */
function explainFullDisk(thrown: unknown): void {
  // Searches the error's name and message, so a code held only in a property is not seen.
  if (/\b(?:ENOSPC|EDQUOT)\b/.test(String(thrown)))
    throw new Error('磁盘空间不足，请清理后重试', { cause: thrown })
}

/** The last step of every failed local prompt. */
export function rethrowLocalService(thrown: unknown): never {
  explainFullDisk(thrown)
  if (!isLocalServiceError(thrown)) throw thrown
  hostLog.warn('[sandboxService] 本地服务异常:', thrown)
  throw toLocalServiceError(thrown)
}

/** The last step of every failed cloud request: what the user can't read is put into words. */
export function rethrowFriendly(thrown: unknown): never {
  const error = normalizeThrownError(thrown)
  explainFullDisk(error)
  // Does not come back from here: a local service error is logged and converted there.
  if (isLocalServiceError(error)) rethrowLocalService(error)
  const isTransport = error.name === 'SandboxTransportEvent'
  if (!isTransport && !isNetworkError(error)) throw error
  hostLog.warn('[sandboxService] 网络异常:', error)
  const text = isTransport ? '连接已中断，请检查网络后重试' : toFriendlyErrorMessage(error)
  throw Object.assign(new Error(text, { cause: error }), {
    name: 'SandboxNetworkError',
    code: NETWORK_ERROR_CODE,
  })
}

/** Leaves a sandbox that can no longer write, so that no other conversation lands in it. */
export async function applyReadonlyFsRecovery(
  sessionKey: string | undefined,
  rawMessage: string,
): Promise<void> {
  const key = sessionKey || DEFAULT_SESSION_KEY
  const client = takeSession(key)
  // Has to be read before clearChatSandboxId below, or the fallback would have nothing left to
  // report.
  const sandboxId = client?.getSandboxId() || getChatSandboxId()
  hostLog.error(`[sandboxService] read-only sandbox left, key=${key} sandbox=${sandboxId}`)
  reportBusiness({
    name: 'sandbox_readonly_fs',
    status: 'recovered',
    sandbox_id: sandboxId,
    topic_id: key,
    error_msg: rawMessage,
    error_category: 'sandbox_readonly_fs',
    log_level: 'error',
  })
  clearChatSandboxId()
  // A failed disconnect is only logged, so that recoverFromReadonlyFs still reaches its own throw.
  await client?.disconnect().catch((error: unknown) => {
    hostLog.warn('[sandboxService] disconnect of a read-only sandbox failed:', error)
  })
}

export async function recoverFromReadonlyFs(
  error: unknown,
  sessionKey: string | undefined,
): Promise<void> {
  // Other errors return normally and stay with the caller; a read-only one always ends in a throw.
  if (!isSandboxReadonlyFsError(error)) return
  await applyReadonlyFsRecovery(sessionKey, extractErrorText(error))
  throw createSandboxReadonlyFsError(error)
}
