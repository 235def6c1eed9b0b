import { hostLog } from '../log/hostLog'
import { createSlotGuard } from './orchestrator/slotGuard'

const MAX_CONCURRENT_CHAT_PROMPTS = 5

const guard = createSlotGuard(MAX_CONCURRENT_CHAT_PROMPTS)

export const resetChatPromptSlots = guard.reset

function createSandboxBusyError(active: number): Error {
  const limit = `最多同时进行 ${MAX_CONCURRENT_CHAT_PROMPTS} 个对话`
  const message = `SANDBOX_BUSY: ${limit}，请等待其他对话结束后再试（当前 ${active} 个进行中）`
  return Object.assign(new Error(message), { name: 'SandboxBusyError', code: 'SANDBOX_BUSY' })
}

/** Runs a chat prompt when fewer than the limit are running, else refuses it at once. */
export async function withChatPromptSlot<T>(key: string, run: () => Promise<T>): Promise<T> {
  const slot = guard.acquire(key)
  if (!slot.ok) {
    hostLog.warn(
      `[sandboxService] prompt rejected by concurrency limit key=${key} active=${slot.active}`,
    )
    throw createSandboxBusyError(slot.active)
  }
  try {
    return await run()
  } finally {
    guard.release(key)
  }
}
