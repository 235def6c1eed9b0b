import { randomUUID } from 'node:crypto'
import type { ModelNotice, ModelTrouble } from '../../src/shared/errors/modelTrouble'
import type { Attachment } from '../attachments/attachments'
import type { Tool } from '../tools/tool'
import type {
  Agent,
  ApprovalRequest,
  AskedQuestions,
  FileEvent,
  PromptBlock,
  QuestionAnswers,
  Sign,
  StopReason,
  Turn,
} from '../types'
import type { Workspace } from '../workspace'
import { conversationOf } from './conversation'
import { joinPieces } from './joinPieces'
import type { Memory } from './memory'
import type { Happening, SessionRecord } from './records'
import { seenIn } from './seenIn'
import type { Transcript } from './transcript'

export interface SessionListener {
  /** Something happened, and is kept already unless that failed. */
  onRecord(record: SessionRecord): void
  onFile(path: string, event: FileEvent): void
  onSign?(sign: Sign, requestId: string): void
}

export interface SessionOptions {
  agent: Agent
  transcript: Transcript
  memory: Memory
  workspace: Workspace
  tools: Tool[]
  systemPrompt(): string
  /** Reads what was attached to a message, or puts it where the agent finds it. */
  receive(prompt: PromptBlock[], signal: AbortSignal): Promise<Attachment[]>
  ask(asked: AskedQuestions, signal: AbortSignal): Promise<QuestionAnswers>
  /** Nothing is approved where nobody can be asked. */
  approve?(request: ApprovalRequest, signal: AbortSignal): Promise<boolean>
  listener: SessionListener
  /** Done before the next turn begins. */
  afterTurn?(prompt: PromptBlock[]): Promise<void>
}

/** A conversation with an agent: runs its turns one after the other, and remembers them. */
export function createAgentSession(options: SessionOptions) {
  const { agent, transcript, memory, workspace, tools, listener, afterTurn } = options
  /** Of the turn that runs and of those that wait. */
  const turns = new Set<AbortController>()
  let lastTurn: Promise<unknown> = Promise.resolve()
  let lastOffset = -1
  const seen = seenIn(transcript.records)

  async function runTurn(prompt: PromptBlock[], model: string, signal: AbortSignal) {
    const requestId = randomUUID()
    const afterEnd: Array<() => void> = []
    const notices = new Set<ModelNotice>()
    let hasEnd = true
    /** Tells also what can't be kept, as on a full disk, and answers with the reason. */
    function note(happening: Happening): unknown {
      lastOffset = Math.max(lastOffset, transcript.records.at(-1)?.offset ?? -1) + 1
      const record = { offset: lastOffset, time: Date.now(), requestId, ...happening }
      let reason: unknown
      try {
        transcript.append(record)
      } catch (error) {
        reason = error
      }
      listener.onRecord(record)
      return reason
    }
    const known = memory.steps.at(-1)?.offset ?? -1
    const history = conversationOf(transcript.records.filter(({ offset }) => offset > known))
    const emit: Turn['emit'] = (update, meta) => {
      const reason = note({ update, ...(meta && { meta }) })
      // An agent must not work on what nobody will remember.
      if (reason) throw reason
    }
    const turn: Turn = {
      prompt,
      attachments: [],
      memory: {
        steps: memory.steps,
        add: (step) => memory.add({ offset: lastOffset, ...step }),
        replace: (step) => memory.replace({ offset: lastOffset, ...step }),
      },
      history,
      systemPrompt: options.systemPrompt(),
      situation: `[Now it is ${new Date().toString()}]`,
      model,
      workspace,
      seen,
      tools,
      signal,
      emit,
      sign: (sign) => listener.onSign?.(sign, requestId),
      receive: (given) => options.receive(given, signal),
      ask: (toolCallId, questions) => options.ask({ toolCallId, questions }, signal),
      approve: async (request) => (await options.approve?.(request, signal)) ?? false,
      file: listener.onFile,
      fail(message, trouble) {
        const failure = { status: 'error', message, ...(trouble && { trouble }) }
        note({ update: { sessionUpdate: 'session_info_update', ...failure }, meta: failure })
      },
      tell(notice) {
        if (!notices.has(notice)) emit({ sessionUpdate: 'session_info_update', notice })
        notices.add(notice)
      },
      afterEnd: (work) => void afterEnd.push(work),
      forgetEnd: () => void (hasEnd = false),
    }
    let stopReason: StopReason
    try {
      emit({ sessionUpdate: 'user_message_chunk', content: prompt })
      signal.throwIfAborted()
      turn.attachments = await turn.receive(prompt)
      stopReason = await agent.run(turn)
    } catch (error) {
      stopReason = signal.aborted ? 'cancelled' : 'error'
      const { message, trouble } = error as Error & { trouble?: ModelTrouble }
      if (stopReason === 'error') turn.fail(message, trouble)
    }
    if (hasEnd) note({ stopReason })
    for (const work of afterEnd) setTimeout(work, 20)
    return stopReason
  }

  return {
    /** Begins once all turns before have ended, and answers with the end of its own. */
    prompt(prompt: PromptBlock[], model: string): Promise<StopReason> {
      const abort = new AbortController()
      turns.add(abort)
      const turn = lastTurn
        .then(() => runTurn(prompt, model, abort.signal))
        .finally(() => turns.delete(abort))
      lastTurn = turn.then(() => afterTurn?.(prompt)).catch(() => {})
      return turn
    },
    /** Ends the turn that runs, and those that wait. */
    cancel: () => turns.forEach((turn) => turn.abort()),
    isAnswering: () => turns.size > 0,
    /** Everything so far, each text in one piece. */
    past: () => joinPieces(transcript.records),
  }
}
