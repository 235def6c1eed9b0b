import type { TaskType } from '../../../../shared/taskType'
import { noteAuthEntry, readAuthStore } from '../../auth/authStore'
import { getCurrentUserId } from '../../auth/signedIn'

export interface ChatSessionCoord {
  sandbox_id: string
  session_id: string
  runtime_id: string
  /** Only in entries of lost sessions: when the loss was noticed. */
  lost_at?: number
}

type CoordMap = Record<string, ChatSessionCoord | undefined>

const SANDBOX_KEY = 'qf_chat_sandbox_id'
const SESSIONS_KEY = 'qf_chat_sessions'
const LOST_PREFIX = 'lost:'

/** Undefined when nobody is signed in: reads then give nothing and writes are dropped. */
export function userKey(base: string): string | undefined {
  const userId = getCurrentUserId()
  return userId ? `${base}:${userId}` : undefined
}

const buildCoordStorageKey = (taskId: string, provider: TaskType) => `${provider}:${taskId}`

/** Without a value the entry goes. False when nobody is signed in. */
function note(base: string, value?: string | CoordMap): boolean {
  const key = userKey(base)
  if (key) noteAuthEntry(key, value)
  return key !== undefined
}

function readMap(): CoordMap {
  const key = userKey(SESSIONS_KEY)
  const stored = key ? readAuthStore()[key] : undefined
  const isRecord = typeof stored === 'object' && stored !== null && !Array.isArray(stored)
  return isRecord ? (stored as CoordMap) : {}
}

const writeMap = (map: CoordMap): boolean => note(SESSIONS_KEY, map)

export function getChatSandboxId(): string {
  const key = userKey(SANDBOX_KEY)
  const stored = key ? readAuthStore()[key] : undefined
  return typeof stored === 'string' ? stored : ''
}

export function saveChatSandboxId(sandboxId: string): void {
  if (sandboxId) note(SANDBOX_KEY, sandboxId)
}

export const clearChatSandboxId = (): boolean => note(SANDBOX_KEY)

export function getChatSessionCoord(taskId: string, provider?: TaskType): ChatSessionCoord | null {
  const map = readMap()
  const scoped = map[provider ? buildCoordStorageKey(taskId, provider) : taskId]
  if (scoped?.session_id) return scoped
  // Entries of earlier clients stand under the bare task id and tell their provider by the sandbox.
  const legacy = map[taskId]
  if (!legacy?.session_id) return null
  const isLocal = legacy.sandbox_id === 'local'
  return provider && isLocal !== (provider === 'local') ? null : legacy
}

export function saveChatSessionCoord(
  taskId: string,
  coord: Partial<ChatSessionCoord>,
  provider: TaskType,
): void {
  if (!taskId || !coord.session_id) return
  writeMap({
    ...readMap(),
    [buildCoordStorageKey(taskId, provider)]: {
      sandbox_id: coord.sandbox_id ?? '',
      session_id: coord.session_id,
      runtime_id: coord.runtime_id ?? '',
    },
  })
}

/** Removes every entry that a read for the task can return; true when there was one. */
export function clearChatSessionCoord(taskId: string): boolean {
  const map = { ...readMap() }
  const keys = [
    buildCoordStorageKey(taskId, 'cloud'),
    buildCoordStorageKey(taskId, 'local'),
    taskId,
  ].filter((key) => key in map)
  if (keys.length === 0) return false
  for (const key of keys) delete map[key]
  return writeMap(map)
}

export function saveLostChatSessionCoord(taskId: string, coord: ChatSessionCoord): boolean {
  if (!taskId || !coord.session_id) return false
  return writeMap({ ...readMap(), [LOST_PREFIX + taskId]: { ...coord, lost_at: Date.now() } })
}

export const clearChatSandboxCache = () => ({
  sandboxCleared: clearChatSandboxId(),
  sessionsCleared: note(SESSIONS_KEY),
})
