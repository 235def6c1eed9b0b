import { randomUUID } from 'node:crypto'
import { receiveAttachments } from '../attachments/attachments'
import type { Agent, FileEvent, PromptBlock, Question, StopReason, Turn } from '../types'
import type { Workspace } from '../workspace'
import { conversationOf } from './conversation'
import { joinPieces } from './joinPieces'
import { createOpenRequests } from './openRequests'
import type { OpenRequest } from './openRequests'
import type { Happening, SessionRecord } from './records'
import type { Transcript } from './transcript'

export interface AskedQuestions {
  toolCallId: string
  questions: Question[]
}

/** The answers by question id; undefined when the user dismissed them. */
export type QuestionAnswers = Record<string, string> | undefined

export interface SessionListener {
  /** Something happened, and is kept already. */
  onRecord(record: SessionRecord): void
  onQuestion(request: OpenRequest<AskedQuestions>): void
  onFile(path: string, event: FileEvent): void
}

export interface SessionOptions {
  agent: Agent
  transcript: Transcript
  workspace: Workspace
  systemPrompt(): string
  listener: SessionListener
  /** Done before the next turn begins. */
  afterTurn?(prompt: PromptBlock[]): Promise<void>
}

/** A conversation with an agent: runs its turns one after the other, and remembers them. */
export function createAgentSession(options: SessionOptions) {
  const { agent, transcript, workspace, listener, afterTurn } = options
  const questions = createOpenRequests<AskedQuestions, QuestionAnswers>(listener.onQuestion)
  let abort = new AbortController()
  let lastTurn: Promise<unknown> = Promise.resolve()

  async function runTurn(prompt: PromptBlock[], model: string, signal: AbortSignal) {
    const requestId = randomUUID()
    const afterEnd: Array<() => void> = []
    let hasEnd = true
    const keep = (happening: Happening) => {
      const offset = (transcript.records.at(-1)?.offset ?? -1) + 1
      const place = { offset, time: Date.now(), requestId }
      const record = { ...place, ...happening }
      transcript.append(record)
      listener.onRecord(record)
    }
    const history = conversationOf(transcript.records)
    const emit: Turn['emit'] = (update, meta) => keep({ update, ...(meta && { meta }) })
    emit({ sessionUpdate: 'user_message_chunk', content: prompt })
    const turn: Turn = {
      prompt,
      attachments: [],
      history,
      systemPrompt: options.systemPrompt(),
      model,
      workspace,
      signal,
      emit,
      ask: (toolCallId, asked) => questions.ask({ toolCallId, questions: asked }, signal),
      file: listener.onFile,
      fail(message) {
        const failure = { status: 'error', message }
        emit({ sessionUpdate: 'session_info_update', ...failure }, failure)
      },
      afterEnd: (work) => void afterEnd.push(work),
      forgetEnd: () => void (hasEnd = false),
    }
    let stopReason: StopReason
    try {
      signal.throwIfAborted()
      turn.attachments = await receiveAttachments(prompt, workspace, signal)
      stopReason = await agent.run(turn)
    } catch (error) {
      stopReason = signal.aborted ? 'cancelled' : 'error'
      if (stopReason === 'error') turn.fail((error as Error).message)
    }
    if (hasEnd) keep({ stopReason })
    for (const work of afterEnd) setTimeout(work, 20)
    return stopReason
  }

  return {
    /** Answers once the turn has ended. Whoever asks again has given up on the turn before. */
    prompt(prompt: PromptBlock[], model: string): Promise<StopReason> {
      abort.abort()
      const { signal } = (abort = new AbortController())
      const turn = lastTurn.then(() => runTurn(prompt, model, signal))
      lastTurn = turn.then(() => afterTurn?.(prompt)).catch(() => {})
      return turn
    },
    cancel: () => abort.abort(),
    answer: questions.answer,
    /** Asks again what is still open, for a listener that has not heard it. */
    repeatQuestions: questions.repeat,
    /** Everything so far, each text in one piece. */
    past: () => joinPieces(transcript.records),
  }
}

export type AgentSession = ReturnType<typeof createAgentSession>
