/*
 * Ties the keeping of unsent messages to one canvas: they are filed under the session key read on
 * creation, and a kept message becomes a turn by being composed again.
 */
import { newTurn } from '../../conversation/store/lifecycle/newTurn'
import { createUnsent } from '../../sending/unsent/createUnsent'
import type { CanvasMessage } from '../prompt/canvasMessage'
import { writeMessage } from '../prompt/composeMessage'
import type { CanvasChatState } from './types'

/** What was said beside a canvas that its agent doesn't have. */
export function createUnsentOfCanvas(state: CanvasChatState, isOver: () => boolean) {
  const { store, session } = state
  return createUnsent<CanvasMessage>({
    key: session.getSessionKey(),
    ...store,
    isOver,
    toTurn(message) {
      // Composed for the message's own task type, since the canvas may be set to another.
      const composed = writeMessage(state, message, message.taskType)
      const { userInput, expertName, images, files, turnMeta } = composed
      return newTurn(userInput!, expertName, images, files, turnMeta)
    },
  })
}
