import { pageStore } from '../../classic/storage/pageStore'
import type { ErrorAction } from '../../../shared/errors/turn'

const KEY_PREFIX = 'chat_error:'
/** So much of a message is kept to know its turn again. */
export const USER_TEXT_MAX = 4_000

/** The last failure of a task; it outlives the page, since the agent's history may not hold it. */
export interface ChatErrorSnapshot {
  message: string
  code?: string
  action?: ErrorAction
  actions?: ErrorAction[]
  /** What the user had sent. */
  userText: string
  createdAt: number
}

const keyOf = (taskId: string) => KEY_PREFIX + taskId
/** For a page without storage for each account. */
const globalKeyOf = (taskId: string) => `qf_${KEY_PREFIX}${taskId}`

export function persistChatError(taskId: string, snapshot: ChatErrorSnapshot): void {
  if (!taskId || !snapshot.message) return
  const kept = { ...snapshot, userText: snapshot.userText.slice(0, USER_TEXT_MAX) }
  if (window.UserStorage) window.UserStorage.set(keyOf(taskId), kept)
  else pageStore.write(globalKeyOf(taskId), JSON.stringify(kept))
}

export function loadPersistedChatError(taskId: string): ChatErrorSnapshot | undefined {
  if (!taskId) return undefined
  const own = window.UserStorage?.get<ChatErrorSnapshot>(keyOf(taskId))
  const snapshot = own?.message ? own : pageStore.readJson<ChatErrorSnapshot>(globalKeyOf(taskId))
  return snapshot?.message ? snapshot : undefined
}

export function clearPersistedChatError(taskId: string): void {
  if (!taskId) return
  window.UserStorage?.remove(keyOf(taskId))
  pageStore.remove(globalKeyOf(taskId))
}
