/*
 * Writes the gathered messages of a background session to where its conversation lives. The
 * session's `sourceType` decides: chats go through the page's `AppState`, expert conversations
 * straight into `UserStorage`, and another type is left alone. Neither way creates a conversation
 * that does not exist, and neither checks for messages already stored, so calling twice with the
 * same session would add them twice.
 */
import { log } from '../text/hostLog'
import type { BackgroundSession } from './backgroundSession'
import { chatShell } from './chatShell'
import type { Conversation } from './chatShell'

const EXPERT_KEY = 'expert_conversations'

type ExpertConversations = Record<string, Conversation & { updatedAt: number }>

function persistChat({ sourceId, messages }: BackgroundSession): void {
  const shell = chatShell()
  // Looked up first, so that messages are not added to a chat that is gone.
  if (!shell.findConversation?.(sourceId)) {
    log(`[BgSession] 警告: 找不到 chatId=${sourceId}`)
    return
  }
  for (const message of messages) shell.addMessageToConversation?.(sourceId, message)
  shell.saveConversations?.()
}

function persistExpert({ sourceId, messages }: BackgroundSession): void {
  try {
    const storage = window.UserStorage!
    // Has to run before the read below, which knows the new key alone.
    storage.migrateLegacyKey('qf_expert_conversations', EXPERT_KEY)
    const conversations = storage.get<ExpertConversations>(EXPERT_KEY) ?? {}
    const conversation = conversations[sourceId]
    if (!conversation) return
    conversation.messages.push(...messages)
    conversation.updatedAt = Date.now()
    // All expert conversations share one entry, so the whole record is written back.
    storage.set(EXPERT_KEY, conversations)
  } catch (error) {
    log(`[BgSession] 持久化专家消息失败: ${(error as Error).message}`)
  }
}

/** Puts what came in the background into the conversation that it belongs to. */
export function persistMessages(session: BackgroundSession): void {
  if (session.messages.length === 0)
    log(`[BgSession] persistMessages: 无消息，跳过 ${session.sessionId}`)
  else if (session.sourceType === 'chat') persistChat(session)
  else if (session.sourceType === 'expert') persistExpert(session)
}
