import type { TaskType } from '../../taskType'
import type { ErrorCategory, LogLevel } from '../errorCategory'
import type { ModelTrouble } from '../modelTrouble'

export type ErrorActionType =
  | 'retry'
  | 'rebuild_sandbox'
  | 'switch_model'
  | 'model_settings'
  | 'config_key'
  | 'back'
  | 'reconnect'

/** A way out that an error block offers. */
export interface ErrorAction {
  type: ErrorActionType
  label: string
  modelId?: string
  modelName?: string
}

/** What the session reported as the reason of a turn's end. */
export interface ReportedFailure {
  lastErrorMessage?: string
  /** What it means, where the agent knows. */
  trouble?: ModelTrouble
}

/** What is known of a turn that failed or ended. */
export interface TurnErrorContext extends ReportedFailure {
  /** The turn's answer; empty when a thrown error is judged. */
  text?: string
  stopReason?: string
  /** What a send threw. */
  error?: unknown
  /** The turn holds more than text and thinking. */
  hasSubstantialContent?: boolean
  hasVisibleContent?: boolean
  provider?: TaskType
}

export interface TurnErrorDescriptor {
  message: string
  /** The model service's own words. */
  detail?: string
  code: string
  action?: ErrorAction
  /** In place of the one, where there may be several. */
  actions?: ErrorAction[]
  error_category: ErrorCategory
  log_level: LogLevel
}

export interface TurnErrorHandler {
  name: string
  /** "replace" leaves the error alone on the turn, the other adds it after what is there. */
  strategy: 'replace' | 'append-if-empty'
  actionType?: ErrorActionType
  match(context: TurnErrorContext): boolean
  describe(context: TurnErrorContext): TurnErrorDescriptor
  /** True for a text that is only the raw form of this error. */
  ownsText?(text: string): boolean
}

export interface CloudModel {
  id: string
  label: string
  /** Context capacity; absent when unknown. */
  maxAllowedSize?: number
}

/** What the chain needs of the page around it. */
export interface TurnErrorDeps {
  t(key: string, values?: Record<string, string | number>): string
  cloudModels(): { models: CloudModel[]; selectedId: string }
}
