import { isAnswerLost } from '../../../shared/errors/turn'
import type { TaskType } from '../../../shared/taskType'
import type { MessageStore } from '../store/useMessageStore'
import { clearPersistedChatError, loadPersistedChatError } from './chatErrorSnapshot'

/** Shows why the last answer of a conversation ended, unless its agent has told itself. */
export function showLastFailure(
  key: string,
  taskType: TaskType,
  { hydrateErrorEntry }: Pick<MessageStore, 'hydrateErrorEntry'>,
): void {
  const failure = loadPersistedChatError(key)
  // A cloud agent goes on without the connection.
  if (taskType === 'cloud' && failure && isAnswerLost(failure)) clearPersistedChatError(key)
  else hydrateErrorEntry(failure)
}
