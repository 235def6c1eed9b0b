import type { TurnMeta } from '../../conversation/store/lifecycle/newTurn'
import type { CanvasMessage } from './types'

/** What a turn beside a canvas shows besides words and files. */
export const turnMetaOf = (message: CanvasMessage): TurnMeta => ({
  cardSource: message.cardSource,
  cardStage: message.cardStage,
  sourceImages: message.sourceImages,
  sourceImageNames: message.sourceImageNames,
  canvasContext: message.canvasContext,
  expertId: message.expert?.id,
  expertAvatar: message.expert?.avatar,
  expertRole: message.expert?.desc,
})
