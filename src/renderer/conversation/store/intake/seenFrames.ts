import type { Frame } from '../frame'
import { hashContent } from '../../../../shared/hashContent'
import { textOf } from '../wire'

const MAX_DEDUP_SIZE = 500

/** What names a frame; offsets count anew in each agent session. */
function keyOf({ kind, update, meta, sessionId, number }: Frame): string | undefined {
  if (meta.offset != null) return `${sessionId} offset_${meta.offset}`
  if (number) return `${sessionId} ${number}`
  const toolCallId = textOf(update.toolCallId, update.id)
  // Two updates of one call differ in what they say.
  return toolCallId && `fp_${kind}:${toolCallId}:${hashContent(JSON.stringify(update))}`
}

/** Knows the frames that were applied, as an agent may send one twice. */
export function createSeenFrames() {
  const keys = new Set<string>()
  return {
    /** False for a frame that came before. */
    remember(frame: Frame): boolean {
      const key = keyOf(frame)
      if (!key) return true
      if (keys.has(key)) return false
      keys.add(key)
      if (keys.size > MAX_DEDUP_SIZE)
        for (const old of [...keys].slice(0, MAX_DEDUP_SIZE / 2)) keys.delete(old)
      return true
    },
    forget: () => keys.clear(),
  }
}
