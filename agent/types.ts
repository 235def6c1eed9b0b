import type { ModelNotice, ModelTrouble } from '../src/shared/errors/modelTrouble'
import type { Attachment } from './attachments/attachments'
import type { Memory, MemoryStep } from './session/memory'
import type { Tool } from './tools/tool'
import type { Reason, Workspace } from './workspace'

/** One block of the user's message, as far as the agent reads it. */
export interface PromptBlock {
  type: string
  text?: string
  uri?: string
  name?: string
  mimeType?: string
  data?: string
  /** Of something that lies with the agent already. */
  attachmentId?: string
  size?: number
  _meta?: { filename?: string } | null
}

/** A tool that a model asked for; the arguments are JSON. */
export interface ToolRequest {
  id: string
  name: string
  arguments: string
}

/** What a model has heard and said. */
export type ChatMessage =
  | {
      role: 'user'
      content: string
      /** What the user sent along. */
      attachments: PromptBlock[]
    }
  | { role: 'assistant'; content: string; thought: string; toolCalls: ToolRequest[] }
  | { role: 'tool'; toolCallId: string; content: string }

export interface Question {
  id: string
  question: string
  header?: string
  multiSelect?: boolean
  options?: Array<{ label: string; value?: string; description?: string }>
}

export interface AskedQuestions {
  toolCallId: string
  questions: Question[]
}

/** The answers by question id; undefined when the user dismissed them. */
export type QuestionAnswers = Record<string, string> | undefined

/** What an agent does only with the user's consent. */
export interface ApprovalRequest {
  toolCallId: string
  toolName: string
  reason: Reason
}

export interface AgentUpdate {
  sessionUpdate: string
  /** What a failure means. */
  trouble?: ModelTrouble
  notice?: ModelNotice
  [field: string]: unknown
}

export interface UpdateMeta {
  toolName?: string
  parentToolUseId?: string
  /** A file as the agent has just read or written it. */
  seen?: { path: string; version: string }
  [field: string]: unknown
}

export type StopReason =
  | 'end_turn'
  | 'cancelled'
  | 'error'
  | 'max_tokens'
  | 'max_turn_requests'
  | 'refusal'
  | (string & {})

export type FileEvent = 'created' | 'updated' | 'deleted'

/** Of use to whoever listens just now; no history keeps it. */
export type Sign =
  /** The model is at work on something that can't be shown yet. */
  | { type: 'alive' }
  /** It has begun to write a call, which is shown in full once it runs. */
  | { type: 'call'; toolCallId: string; toolName: string }
  /** It will not make a call that it had begun. */
  | { type: 'no call'; toolCallId: string }
  | { type: 'retry'; reason: string; delayMs: number }

/** What an agent sees of the turn that it runs, and how it is heard. */
export interface Turn {
  prompt: PromptBlock[]
  attachments: Attachment[]
  /** What models have read and said before this turn. */
  memory: Pick<Memory, 'steps'> & {
    /** Adds what was said since, once every call in it has its result. */
    add(step: Omit<MemoryStep, 'offset'>): void
    replace(step: Omit<MemoryStep, 'offset'>): void
  }
  /** What happened after that, such as a turn that broke off. */
  history: ChatMessage[]
  systemPrompt: string
  /** Holds for this turn alone, and is said last: endpoints know again what stays the same before it. */
  situation: string
  model: string
  workspace: Workspace
  /** The versions of the files that the agent has read or written in this conversation, by path. */
  seen: Map<string, string>
  tools: Tool[]
  signal: AbortSignal
  emit(update: AgentUpdate, meta?: UpdateMeta): void
  sign(sign: Sign): void
  /** Reads what was attached to a message. */
  receive(prompt: PromptBlock[]): Promise<Attachment[]>
  ask(toolCallId: string, questions: Question[]): Promise<QuestionAnswers>
  approve(request: ApprovalRequest): Promise<boolean>
  /** A file of the workspace was created, changed or deleted. */
  file(path: string, event: FileEvent): void
  /** Why the turn is about to fail; the page judges by the trouble, and by the words only without one. */
  fail(message: string, trouble?: ModelTrouble): void
  /** Tells the user, once a turn, what the model is asked without. */
  tell(notice: ModelNotice): void
  /** Runs once the end of the turn has been told. */
  afterEnd(work: () => void): void
  /** Leaves the turn without an end in the session's history, as after a crash. */
  forgetEnd(): void
}

export interface AgentModel {
  id: string
  name: string
  supportsImages?: boolean
  supportsReasoning?: boolean
  maxAllowedSize?: number
}

export interface Agent {
  models: AgentModel[]
  run(turn: Turn): Promise<StopReason>
}

export const promptText = (prompt: PromptBlock[]): string =>
  prompt
    .map(({ text }) => text)
    .filter(Boolean)
    .join('\n')
