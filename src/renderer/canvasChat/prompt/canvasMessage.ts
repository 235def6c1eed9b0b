import type { TaskType } from '../../../shared/taskType'
import type { CardSource } from '../../canvasData/chat/types'
import type { OutgoingMessage } from '../../sending/outgoingMessage'
import type { CanvasExpert, SentAttachment } from '../workspace/types'
import type { BoardView } from './boardView'

/** What the user sends beside a canvas, with all that belonged to it at that moment. */
export interface CanvasMessage extends OutgoingMessage {
  attachments: SentAttachment[]
  expert?: CanvasExpert
  /** Asks for a card in place of a plain answer. */
  cardSource?: CardSource
  /** Where its agent is to run. */
  taskType: TaskType
  /** Absent from what is sent as it is. */
  board?: BoardView
}
