export interface QuestionOption {
  label: string
  value?: string
  description?: string
}

export interface AgentQuestion {
  id: string
  question: string
  header?: string
  multiSelect?: boolean
  options?: QuestionOption[]
}

/** What an agent asks the user; the questions stand directly in it or in its schema. */
export interface QuestionRequest {
  sessionId?: string
  toolCallId?: string
  requestId?: string
  questions?: AgentQuestion[]
  schema?: { questions?: AgentQuestion[] }
}

/** Question id to answer text. */
export type QuestionAnswers = Record<string, string>
