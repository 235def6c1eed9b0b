import type { Frame } from '../frame'
import type { ConversationState } from '../state'
import type { RequestOwners } from './requestOwners'

function identityOf({ sessionId, meta: { messageId, offset } }: Frame): string | undefined {
  if (messageId != null) return `${sessionId}#m:${messageId}`
  return offset != null ? `${sessionId}#o:${offset}` : undefined
}

/** Knows the user messages that are on the screen: agents repeat them, and whole pasts as well. */
export function createShownMessages({ turns }: ConversationState, { ownerOf }: RequestOwners) {
  const seen = new Set<string>()
  let isSkipping = false

  function forget(): void {
    seen.clear()
    isSkipping = false
  }

  function skip(): void {
    if (!isSkipping) console.info('[useMessageStore] skipping a repeated copy of the history')
    isSkipping = true
  }

  return {
    /** Whether a replayed frame belongs to a copy of what is shown already. */
    isRepeatedHistory(frame: Frame): boolean {
      if (!frame.isHistory) isSkipping = false
      else {
        if (turns.length === 0) forget()
        const identity = frame.kind === 'user_message_chunk' && identityOf(frame)
        if (identity && seen.has(identity)) skip()
        else if (identity) {
          seen.add(identity)
          isSkipping = false
        }
      }
      return isSkipping
    },

    /** Whether a live message came before; a resumed session may send it again. */
    isShown(frame: Frame): boolean {
      const owner = ownerOf(frame.requestId)
      const identity = identityOf(frame)
      if ((owner && owner.status !== 'streaming') || (identity && seen.has(identity))) {
        console.info('[useMessageStore] dropping a user message that is shown already', identity)
        return true
      }
      if (identity) seen.add(identity)
      return false
    },
    stopSkipping: () => void (isSkipping = false),
    forget,
  }
}

export type ShownMessages = ReturnType<typeof createShownMessages>
