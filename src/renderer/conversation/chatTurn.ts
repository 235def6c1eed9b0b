// The records of a conversation. Turns are stored as they stand here, so names and values are a format.
import type { ModelNotice } from '../../shared/errors/modelTrouble'
import type { ErrorAction } from '../../shared/errors/turn'
import type { ContentBlock } from '../../shared/session'

export type TurnStatus = 'streaming' | 'waiting_user' | 'completed' | 'cancelled' | 'error'

/** One exchange: what the user sent, and everything that the agent made of it. */
export interface ChatTurn {
  id: string
  userMessage: ChatUserMessage
  /** In the order in which they were begun. */
  blocks: TurnBlock[]
  status: TurnStatus
  artifacts: TurnArtifact[]
  /** The workspace was looked at after it, so that nothing has to be guessed from its words. */
  areFilesKnown?: boolean
  /** In the cloud, the agent's session in whose sandbox its files were last. */
  sessionId?: string
  createdAt: number
  endedAt?: number
  stopReason?: string
  /** Rebuilt from a replay. */
  isHistory?: boolean
  /** Ended by us, since the agent sent no end of its own. */
  syntheticEnded?: boolean
  lastContentActivityAt?: number
  /** Why the model has to be asked again; only until something comes of it. */
  retryReason?: string
  expertName?: string
  expertId?: string
  expertAvatar?: string
  expertRole?: string
  cardSource?: 'critique' | 'question'
  cardStage?: string
  /** Web addresses, or the marks of a board's notes and cards. */
  sourceImages?: string[]
  sourceImageNames?: string[]
  feedback?: 'like' | 'dislike' | null
}

export interface ChatUserMessage {
  id: string
  /** Without any part that the user doesn't see. */
  content: string
  /** Though an agent has told of the message since. */
  isAsTyped?: true
  createdAt?: number
  images?: ChatImageRef[]
  files?: ChatFileRef[]
  inspirations?: InspirationItem[]
  skill?: { slug: string; name: string }
  canvasContext?: string
}

export interface ChatImageRef {
  /** Empty until the bytes are read back. */
  url: string
  name: string
  mimeType?: string
  attachmentId?: string
  relativePath?: string
}

export interface ChatFileRef {
  name: string
  filePath?: string
  size?: number
  attachmentId?: string
  relativePath?: string
}

export interface InspirationItem {
  title: string
  inspire_list: string[]
}

export type TurnBlock =
  | TextBlockRecord
  | ThinkingBlockRecord
  | ToolCallBlockRecord
  | AskUserBlockRecord
  | ApprovalBlockRecord
  | PlanBlockRecord
  | NoticeBlockRecord
  | ErrorBlockRecord

interface BlockRecord<Type extends string> {
  id: string
  type: Type
  createdAt: number
}

interface ProseBlockRecord<Type extends string> extends BlockRecord<Type> {
  content: string
  /** Text is still arriving. */
  isStreaming: boolean
  /** Text may still be added. */
  isOpen: boolean
  /** The sub-agent's tool call under which this was written; null at top level. */
  parentToolUseId: string | null
  requestId?: string
}

export interface TextBlockRecord extends ProseBlockRecord<'text'> {
  messageId?: string
}

export interface ThinkingBlockRecord extends ProseBlockRecord<'thinking'> {
  startedAt: number
  durationMs?: number
}

export type ToolCallStatus =
  'pending' | 'in_progress' | 'completed' | 'failed' | 'cancelled' | (string & {})

export interface ToolCallBlockRecord extends BlockRecord<'tool_call'> {
  toolCallId: string
  title: string
  kind?: string
  status: ToolCallStatus
  contents: ToolCallContent[]
  locations: ToolCallLocation[]
  rawInput?: unknown
  rawOutput?: unknown
  parentToolUseId: string | null
  lastUpdateAt: number
  widget?: WidgetPayload
  timeoutReason?: 'tool_call_idle_timeout'
  errorMessage?: string
}

export type ToolCallContent =
  | { type: 'content'; content: ContentBlock }
  | { type: 'diff'; path: string; newText: string; oldText?: string }
  | { type: 'terminal'; terminalId: string }

export interface ToolCallLocation {
  path: string
  range?: unknown
}

export interface WidgetPayload {
  title: string
  widgetCode: string
  renderMode: 'html' | 'svg' | (string & {})
  loadingMessages?: string[]
}

export interface AskUserSchema {
  questions: AskUserQuestion[]
}

export interface AskUserQuestion {
  id: string
  question: string
  header?: string
  multiSelect?: boolean
  options?: { label: string; description?: string; value?: string }[]
}

export interface AskUserCommand {
  name: string
  description: string
  input?: unknown
}

export interface AskUserBlockRecord extends BlockRecord<'ask_user'> {
  question: string
  status: 'waiting' | 'answered' | 'skipped'
  commands?: AskUserCommand[]
  toolCallId?: string
  schema?: AskUserSchema
  answer?: string
  /** Question id to answer text. */
  answers?: Record<string, string>
  _rawInputBuffer?: string
}

export interface ApprovalBlockRecord extends BlockRecord<'approval'> {
  toolName: string
  reason: string
  status: 'waiting' | 'allowed' | 'rejected' | 'failed' | 'cancelled'
  requestId: string
  toolCallId?: string
  error?: string
}

export interface PlanEntry {
  content: string
  priority: string
  status: 'pending' | 'in_progress' | 'completed'
}

export interface PlanBlockRecord extends BlockRecord<'plan'> {
  entries: PlanEntry[]
  parentToolUseId?: string | null
}

export interface NoticeBlockRecord extends BlockRecord<'notice'> {
  notice: ModelNotice
}

export interface ErrorBlockRecord extends BlockRecord<'error'> {
  message: string
  /** The words of whoever refused. */
  detail?: string
  rawMessage?: string
  code?: string
  action?: ErrorAction
  actions?: ErrorAction[]
}

export type ArtifactOperation = 'create' | 'modify' | 'delete' | 'view'

/** A file that a turn touched; its path stands as the source gave it. */
export interface TurnArtifact {
  name: string
  path: string
  language: string
  operation?: ArtifactOperation
  source?: 'broadcast' | 'text-fallback'
  /** In bytes, when the workspace was last listed. */
  size?: number
  /** When it was written, by the clock of the workspace, as it was listed last. */
  mtime?: number
  edits?: ArtifactEdit[]
}

export interface ArtifactEdit {
  oldText?: string
  newText: string
}

/** How full the session's context is. */
export interface TurnUsage {
  size: number
  used: number
  inputTokens: number
  outputTokens: number
  cost?: unknown
}
