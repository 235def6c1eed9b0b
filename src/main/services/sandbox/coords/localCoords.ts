/*
 * Resolves a task or canvas key to a session of the local runtime. A stored coordinate is used as
 * long as its session exists and has content; otherwise the key's workspace is searched and a find
 * replaces the stored entry. The stored coordinate remains the last resort when the search finds
 * nothing else or fails.
 */
import { hostLog } from '../../log/hostLog'
import { getMainWindow } from '../serviceConfig'
import { getChatSessionCoord, saveChatSessionCoord, saveLostChatSessionCoord } from './coordStore'
import type { ChatSessionCoord } from './coordStore'
import { getCurrentUserId } from '../../auth/signedIn'
import { getLocalSessions } from './localSessions'
import { readPageAccount } from './pageAccount'

/** Looks for a session in the key's workspace and keeps what it finds. */
async function discoverLocalChatCoord(sessionKey: string): Promise<ChatSessionCoord | null> {
  if (!getLocalSessions().isAvailable()) throw new Error('本地运行时不可用，无法读取历史对话')
  const userId = getCurrentUserId()
  const window = getMainWindow()
  if (!userId || !window || window.isDestroyed())
    throw new Error('登录状态不可用，无法恢复本地历史')

  const account = await readPageAccount(window)
  // The page and the host must agree on the user, or one account's session could be stored under
  // another.
  if (account.scopeId !== userId) return null
  const isCanvas = sessionKey.startsWith('canvas-')
  // Canvas keys are not in the page's task list, so only other keys are checked against it.
  if (!isCanvas && !account.localTaskIds.includes(sessionKey)) return null

  const sessionId = await getLocalSessions().findSession(sessionKey)
  // The user may have changed while the runtime was searching.
  if (!sessionId || getCurrentUserId() !== userId) return null
  const coord = { sandbox_id: 'local', session_id: sessionId, runtime_id: '' }
  saveChatSessionCoord(sessionKey, coord, 'local')
  return coord
}

export async function resolveLocalChatCoord(sessionKey: string): Promise<ChatSessionCoord | null> {
  const cached = getChatSessionCoord(sessionKey, 'local')
  if (cached) {
    const exists = getLocalSessions().hasSession(cached.session_id)
    if (exists && !getLocalSessions().isBlank(cached.session_id)) return cached
    const which = `task=${sessionKey} session=${cached.session_id}`
    if (exists) hostLog.info(`[sandboxService] 本地会话为空白会话 ${which}`)
    else {
      // Kept under a separate key, because a successful search overwrites the task's own entry.
      saveLostChatSessionCoord(sessionKey, cached)
      hostLog.warn(`[sandboxService] 本地会话实体已不在本机 ${which}`)
    }
  }
  try {
    const found = await discoverLocalChatCoord(sessionKey)
    if (found && found.session_id !== cached?.session_id) {
      if (cached)
        hostLog.info(
          `[sandboxService] 本地会话已替换 task=${sessionKey} session=${found.session_id}`,
        )
      return found
    }
  } catch (error) {
    // With nothing to fall back on, the caller has to learn that the search failed, which differs
    // from null for no session.
    if (!cached) throw error
    hostLog.warn('[sandboxService] 本地历史兜底发现失败:', error)
  }
  return cached
}
