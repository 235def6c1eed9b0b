import { actionOf } from '../../../shared/errors/turn'
import { t } from '../../i18n'
import { persistChatError } from '../diagnostics/chatErrorSnapshot'
import { openConversations } from './workspaces'

/** Whoever signs out stops their agents, and finds out about it when they are back. */
export function noteCutOff(): void {
  for (const { key, isPrompting, turns } of openConversations()) {
    const turn = turns.at(-1)
    // What the agent doesn't have yet is kept as a message.
    if (!isPrompting.value || !turn?.blocks.length) continue
    persistChatError(key, {
      message: t('chat.page.cutOff'),
      action: actionOf(t, 'retry'),
      userText: turn.userMessage.content,
      createdAt: Date.now(),
    })
  }
}
