import type { AnswerOutcome, ApprovalAnswer, AttachmentOutcome } from '../../../shared/hostServices'
import type {
  ContentBlock,
  PromptOptions,
  PromptResult,
  QuestionAnswers,
  SessionNotification,
} from '../../../shared/session'

export type NotificationListener = (notification: SessionNotification) => void

/** Where a session's agent and files are reached. */
export interface SessionPlace {
  /** The agent's address; its path ends in `/acp`. */
  link: string
  /** Opens the agent and the files. */
  token: string
  runtimeId: string
  /** The agent's own name of the session; empty for one that is still to be made. */
  sessionId: string
  sandboxId: string
  /** Address of the sandbox's files, empty when there is none. */
  dataEndpoint: string
}

/** Where a session is, and who hears of it. */
export interface ConnectInfo extends SessionPlace {
  onNotification?: NotificationListener
}

export interface RestoreOptions {
  skipHistoryReplay?: boolean
}

export interface RestoreOutcome {
  /** The session was gone, and a new one took its place. */
  historyLost?: boolean
  lostSessionId?: string
  /** It still works on what an earlier page had asked. */
  isAnswering?: boolean
}

/** One agent session, wherever its agent runs. */
export interface SessionClient {
  connect(info: ConnectInfo): Promise<void>
  restoreSession(info: ConnectInfo, options?: RestoreOptions): Promise<RestoreOutcome | void>
  disconnect(): Promise<void>
  setModel(modelId: string): Promise<void>
  /** Answers once the turn has ended. */
  prompt(input: string | ContentBlock[], options?: PromptOptions): Promise<PromptResult>
  cancel(): Promise<{ ok: boolean; error?: unknown }>
  answerQuestion(toolCallId: string, answers: QuestionAnswers): Promise<AnswerOutcome>
  cancelQuestion(toolCallId: string): Promise<AnswerOutcome>
  answerApproval(answer: ApprovalAnswer): Promise<{ ok: boolean; error?: string }>
  readAttachment(attachmentId: string): Promise<AttachmentOutcome>
}
