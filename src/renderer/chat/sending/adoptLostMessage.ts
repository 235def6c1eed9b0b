/*
 * Moves a message left behind in a stored chat error to the kept messages, unless the conversation
 * already contains it.
 */
import type { ChatTurn } from '../../conversation/chatTurn'
import {
  clearPersistedChatError,
  loadPersistedChatError,
} from '../../conversation/diagnostics/chatErrorSnapshot'
import { named, saveUnknownMessage } from '../../sending/unsent/keptMessages'
import type { TaskMessage } from './taskMessage'

/** Of a message that couldn't be sent, earlier versions kept the words alone, beside the reason. */
export function adoptLostMessage(taskId: string, turns: readonly ChatTurn[]): void {
  const failure = loadPersistedChatError(taskId)
  const prompt = failure?.userText.trim()
  // A prefix is enough: "draw a cat" counts as said when a turn reads "draw a cat in ink". It
  // relies on the check for an empty prompt running first.
  const isIts = ({ userMessage }: ChatTurn) => userMessage.content.trim().startsWith(prompt!)
  if (!failure || !prompt || turns.some(isIts)) return
  const message: TaskMessage = {
    prompt,
    attachments: [],
    inspirations: [],
    expert: null,
    skill: null,
  }
  void saveUnknownMessage(taskId, { ...named(message), place: turns.length, timesSaid: 0, failure })
  // With the stored error gone, a later call doesn't adopt the same message again.
  clearPersistedChatError(taskId)
}
