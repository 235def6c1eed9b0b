import type { StageKey } from '../../../../shared/designStages'

/** What the chat beside a canvas tells its agent. */
export interface CanvasTemplates {
  systemRole: string
  conciseReply: string
  localTurnGuard: string
  /** End what an earlier turn demanded. */
  roleSwitchReset: string
  formatReset: string
  languageLock: string
  cardPriorityNotice: string
  critiqueFormat: string
  questionFormat: string
  stage: Record<StageKey, StageTemplates>
  context: CanvasContextTemplates
}

export interface StageTemplates {
  /** One line for the user. */
  tag: string
  /** The agent's guide. */
  prompt: string
}

export interface CanvasContextTemplates {
  canvasTitle: string
  stageHeader: string
  materialHeader: string
  materialLine: string
  contentLine: string
  imageUrlLine: string
  inlinedImageNote: string
  typeNote: string
  typeImage: string
  typeCritiqueCard: string
  typeQuestionCard: string
  imageInstruction: string
}
