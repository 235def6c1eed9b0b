import { hostLog } from '../../log/hostLog'
import { createSlotGuard } from './slotGuard'

const MAX_CONCURRENT_CHAT_INITS = 5

const restores = createSlotGuard(MAX_CONCURRENT_CHAT_INITS)

export const {
  acquire: acquireChatInitSlot,
  release: releaseChatInitSlot,
  reset: resetChatInitSlots,
} = restores

function createSessionBusyError(active: number): Error {
  const message = `SESSION_BUSY: 沙箱同时恢复的会话数已达上限（当前 ${active} 个正在恢复历史记录），请稍候重试`
  return Object.assign(new Error(message), {
    name: 'SandboxSessionBusyError',
    code: 'SESSION_BUSY',
  })
}

export const isSessionBusyError = (error: unknown) => {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown }
  return code === 'SESSION_BUSY' || String(message).includes('SESSION_BUSY')
}

/** Replaying many histories at once would starve the shared sandbox. */
export async function restoreWithInitSlot<T>(
  sessionKey: string,
  counting: boolean,
  run: () => Promise<T>,
): Promise<T> {
  if (!counting) return run()
  const slot = acquireChatInitSlot(sessionKey)
  if (!slot.ok) {
    const active = `key=${sessionKey} active=${slot.active}`
    hostLog.warn(`[sessionOrchestrator] restore rejected by concurrency limit ${active}`)
    throw createSessionBusyError(slot.active)
  }
  try {
    return await run()
  } finally {
    releaseChatInitSlot(sessionKey)
  }
}
