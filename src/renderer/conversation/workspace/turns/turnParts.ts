import type { CaughtErrorResult } from '../../../../shared/errors/turn'
import type { PromptResult } from '../../../../shared/session'
import type { TaskType } from '../../../../shared/taskType'
import type { ChatTurn } from '../../chatTurn'
import type { AgentSide } from '../answers/agentSide'
import type { ChatSendOptions, TurnOutcome, WorkspaceState } from '../types'
import type { TurnRuns } from './turnRuns'

/** The agent that answers a conversation, wherever it runs. */
export interface AgentSession {
  /** Resolves once it can be prompted. */
  start(message: ChatSendOptions): Promise<unknown>
  /** Resolves when it has answered. Without a message, a turn goes on that had asked something. */
  prompt(text: string, message?: ChatSendOptions): Promise<PromptResult>
  cancel(): Promise<unknown>
  /** The connection went in the middle of an answer: shows how it goes on, as soon as that can be seen. */
  restore(): void
}

/** Hears how a prompt went. */
export interface TurnReport {
  settled(result: PromptResult, isStopped: boolean, isGivenUp: boolean): void
  failed(thrown: unknown, isStopped: boolean): void
}

/** What a kind of conversation brings along for its turns, and does in its own way. */
export interface TurnParts extends AgentSide, Pick<WorkspaceState, 'isPrompting' | 'isPromptSent'> {
  taskType(): TaskType
  /** By which page and host know the conversation, wherever its agent runs. */
  key(): string
  runs: TurnRuns
  session: AgentSession
  /** Something is about to be said. */
  onBegin?(): void
  /** A message goes out. */
  onPrompt(turn: ChatTurn, isFirst: boolean, message: ChatSendOptions): TurnReport
  /** The user has had enough. A turn that waits for an answer is open, but not running. */
  onAbort(isRunning: boolean, isOpen: boolean): void
  /** Ends the turn, and shows why when that isn't plain. */
  finalizeTurnOnEnd(stopReason: string): void
  /** Shows that the turn has failed. */
  handlePromptCatch(error: unknown, caught: CaughtErrorResult): void
  /** The conversation is free again. */
  onEnd?(outcome: TurnOutcome): void
}
