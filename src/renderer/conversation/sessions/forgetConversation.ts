import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { clearPersistedChatError } from '../diagnostics/chatErrorSnapshot'

/** Removes what page and host keep of a conversation that nobody will open again. */
export function forgetConversation(taskId: string): void {
  clearPersistedChatError(taskId)
  useHomeComposerStore().clearChatInputDraft(taskId)
  window.api?.chatCache.clearTaskCache(taskId).catch((error: unknown) => {
    console.warn('[useChatSessions] clearTaskCache failed:', error)
  })
}
