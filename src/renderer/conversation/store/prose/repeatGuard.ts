import type { ChatTurn } from '../../chatTurn'
import { findBlock } from '../blocks'
import type { Frame } from '../frame'
import type { RequestOwners } from '../intake/requestOwners'
import type { ProseType } from './proseBlocks'

/** So much of an answer must be the same before it counts as a repetition. */
const DEDUP_MIN_CONTENT_LENGTH = 20

export interface HeldText {
  turn: ChatTurn
  type: ProseType
  frame: Frame
  text: string
}

const findRepeated = ({ turn, type, frame, text }: HeldText) =>
  findBlock<ProseType>(
    turn,
    type,
    (block) =>
      !block.isOpen &&
      block.requestId !== undefined &&
      block.requestId !== frame.requestId &&
      (block.parentToolUseId ?? null) === frame.scope &&
      block.content.trimStart().length >= DEDUP_MIN_CONTENT_LENGTH &&
      block.content.trimStart().startsWith(text.trimStart()),
  )

/**
 * An agent may answer once more what it has answered already, under another request. Text that
 * could be such a repetition is held back until that is certain.
 */
export function createRepeatGuard({ markRequestIdDropped }: RequestOwners) {
  let held: HeldText | undefined
  return {
    /** The text that may be shown now: all that has come, or nothing yet. */
    admit(piece: HeldText): string {
      const whole = { ...piece, text: (held?.text ?? '') + piece.text }
      held = undefined
      const { requestId, isHistory } = piece.frame
      if (isHistory || !requestId || !findRepeated(whole)) return whole.text
      if (whole.text.trimStart().length < DEDUP_MIN_CONTENT_LENGTH) held = whole
      else markRequestIdDropped(piece.turn, requestId)
      return ''
    },
    /** Gives up what is held back, unless the frame goes on with it. */
    release(next?: Frame): HeldText | undefined {
      const last = held
      const goesOn =
        next &&
        last?.frame.kind === next.kind &&
        last.frame.scope === next.scope &&
        last.frame.requestId === next.requestId
      if (goesOn) return undefined
      held = undefined
      return last
    },
    forget: () => void (held = undefined),
  }
}
