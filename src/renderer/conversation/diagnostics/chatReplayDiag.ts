import { pageStore } from '../../classic/storage/pageStore'
import type { ChatTurn } from '../chatTurn'

const DIAG_STORAGE_KEY = 'chatReplayDiag'
const SHOWN_TEXT_LENGTH = 40

/** A stored choice, whichever it is, goes before the flags file of the host. */
function readDiagEnabled(): boolean {
  const stored = pageStore.read(DIAG_STORAGE_KEY)
  if (stored !== null) return stored === '1' || stored === 'true'
  return globalThis.window?.__crvDebugFlags?.chatReplayDiag === true
}

/** Fixed for the life of the page. */
const DIAG_ENABLED = readDiagEnabled()

export type ChatReplayEvent =
  | `ensure-${'enter' | 'dedupe-hit' | 'pending' | 'pending-reset' | 'done'}`
  | `history-${'frame' | 'stale-removed'}`
  | 'cache-write'
  | `restore-${'enter' | 'coord' | 'no-coord' | 'cache-decision' | 'success' | 'fail'}`

let seq = 0

/** Notes how a conversation is restored, in the console and in a file of the host. */
export function diagChatReplay(event: ChatReplayEvent, fields: object = {}): void {
  if (!DIAG_ENABLED) return
  console.log('[CHAT-DIAG]', event, fields)
  const entry = { seq: ++seq, t: Date.now(), event, ...fields }
  // Only plain data reach the host.
  const send = async () => window.api.writeChatReplayDiag(JSON.parse(JSON.stringify(entry)))
  void send().catch(() => {})
}

/** What the notes tell of turns; nothing, and for free, while they are off. */
export function digestTurns(turns: ChatTurn[]) {
  if (!DIAG_ENABLED) return []
  return turns.map(({ id, isHistory, status, userMessage, blocks }) => ({
    id,
    isHistory: isHistory === true,
    status,
    user: userMessage.content.slice(0, SHOWN_TEXT_LENGTH),
    blocks: blocks.length,
  }))
}
