import type { SessionNotification } from '../../../../shared/session'

export interface WrittenBlock {
  type: 'text' | 'reasoning'
  text: string
}

const UPDATES = { text: 'agent_message_chunk', reasoning: 'agent_thought_chunk' }

const toNotification = ({ type, text }: WrittenBlock): SessionNotification => ({
  update: { sessionUpdate: UPDATES[type], content: { type: 'text', text } },
})

const isReadable = ({ type, text }: WrittenBlock) => type in UPDATES && Boolean(text)

/** Shows what an agent writes once, though it comes in pieces and then again as a whole. */
export function createWrittenText() {
  /** Lengths of what was shown, by answer and kind. */
  const shown = new Map<string, number>()
  const keyOf = (attemptId: string, { type }: WrittenBlock) => `${type} ${attemptId}`

  function add(attemptId: string, block: WrittenBlock): SessionNotification[] {
    if (!block.text) return []
    const key = keyOf(attemptId, block)
    shown.set(key, (shown.get(key) ?? 0) + block.text.length)
    return [toNotification(block)]
  }

  return {
    forget: () => shown.clear(),
    addPiece: add,

    /** All of an answer so far: what was shown of it is left out. */
    addWhole(
      attemptId: string | undefined,
      blocks: WrittenBlock[],
      isPast: boolean,
    ): SessionNotification[] {
      if (attemptId === undefined) {
        // Nobody can say which pieces were its own, if any were shown.
        const isShown = !isPast && [...shown.keys()].some((key) => key.startsWith('text '))
        return isShown ? [] : blocks.filter(isReadable).map(toNotification)
      }
      const known = new Map(shown)
      return blocks.flatMap((block) => {
        const key = keyOf(attemptId, block)
        const skipped = known.get(key) ?? 0
        known.set(key, Math.max(0, skipped - block.text.length))
        return add(attemptId, { ...block, text: block.text.slice(skipped) })
      })
    },
  }
}
