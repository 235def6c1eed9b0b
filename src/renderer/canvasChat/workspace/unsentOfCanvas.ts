import { newTurn } from '../../conversation/store/lifecycle/newTurn'
import { createUnsent } from '../../sending/unsent/createUnsent'
import type { CanvasRequest } from '../prompt/canvasRequest'
import { writeMessage } from '../prompt/composeMessage'
import type { CanvasChatState } from './types'

/** What was said beside a canvas that its agent doesn't have. */
export function createUnsentOfCanvas(state: CanvasChatState, isOver: () => boolean) {
  const { store, session } = state
  return createUnsent<CanvasRequest>({
    key: session.getSessionKey(),
    ...store,
    isOver,
    toTurn(request) {
      const message = writeMessage(state, request, request.taskType)
      const { userInput, expertName, images, files, turnMeta } = message
      return newTurn(userInput!, expertName, images, files, turnMeta)
    },
  })
}
