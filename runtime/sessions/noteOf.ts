/*
 * Sums up a session for lists from its header and records; without a user message it is blank and
 * has an empty title.
 */
import { isUserMessage, userWords } from '../../agent'
import type { PromptBlock, SessionRecord } from '../../agent'
import { cutText } from '../../src/shared/text/cutText'
import type { SessionHeader } from '../storage/sessionFile'
import type { SessionNote } from '../storage/sessionStore'

const TITLE_LENGTH = 60

/** What lists tell of a session. */
export function noteOf(header: SessionHeader, records: readonly SessionRecord[]): SessionNote {
  const { cwd, parentSessionId, origin, createdAt } = header
  const first = records.find(isUserMessage)
  // Just the first line counts: "Poster\nin blue" gives "Poster", which is then cut to the title's
  // length.
  const [title = ''] = first ? userWords(first.update.content as PromptBlock[]).split('\n') : []
  return {
    title: cutText(title, TITLE_LENGTH),
    cwd,
    updatedAt: records.at(-1)?.time ?? createdAt,
    blank: !first,
    ...(parentSessionId && { parentSessionId }),
    ...(origin && { origin }),
  }
}
