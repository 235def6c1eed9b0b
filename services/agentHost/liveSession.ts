/*
 * Runs one agent session and turns what happens in it into messages for the connection that is
 * attached. Settings, memory and transcript come from the session store; records, signs, files and
 * questions pass through the wire format on their way to the event stream. The current connection,
 * the calls already begun and the count of records told are shared by the functions inside. A
 * caller attaches its connection first, then replays or prompts.
 */
import path from 'node:path'
import {
  createAgentSession,
  createOpenRequests,
  createWorkspace,
  endBrokenTurn,
  receiveAttachments,
} from '../../agent'
import type {
  Agent,
  AskedQuestions,
  PromptBlock,
  QuestionAnswers,
  SessionRecord,
} from '../../agent'
import type { AgentMessage, QuestionOutcome } from '../../src/shared/session'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import { createCloudTools } from './cloudTools'
import type { EventStreams } from './eventStreams'
import { instructionsWith } from './instructions'
import { titleOf } from './promptParams'
import { openSessionStore } from './sessionStore'
import type { SessionSettings } from './sessionStore'
import { afterBeginning, toArtifact, toMessage, toQuestion, toSign } from './wireMessages'

/** Names no service: the page would show a service's failure in place of what was said so far. */
const CUT_OFF = '助手在这一轮完成之前中断了'

export interface LiveSessionOptions {
  id: string
  sandboxId: string
  agent: Agent
  context: ServiceContext
  sandboxes: Sandboxes
  streams: EventStreams
}

/** One session of the agent in a sandbox, told to the connection that has it open. */
export function createLiveSession(options: LiveSessionOptions) {
  const { id, sandboxId, agent, context, sandboxes, streams } = options
  const store = openSessionStore(sandboxes.sessionsOf(sandboxId), id)
  // Done before the agent session is built on the same transcript, so that a broken turn is dealt
  // with before the past is replayed or a new prompt joins it.
  endBrokenTurn(store.transcript, CUT_OFF)
  // Reads the connection anew for each message, so an attach in the middle of a turn sends the
  // rest of that turn to the new connection.
  const send = (message: AgentMessage) => streams.send(connection, message)
  let connection = ''
  /** Calls that were told when the model began to write them. */
  const begun = new Set<unknown>()
  // Records told since the last prompt began. The two stream faults measure against it.
  let sent = 0

  /** The program may ask for a model that this agent has not. */
  const knownModel = (wanted = store.settings().model) =>
    (agent.models.find((model) => model.id === wanted) ?? agent.models[0])?.id ?? ''

  // With cutStreamAfter at 3, three records go out with sent at 0, 1 and 2. The fourth finds sent
  // at 3 and closes the stream, so it is not delivered itself. The switch is deleted first, which
  // keeps the fault from striking again.
  function tell(record: SessionRecord): void {
    const faults = context.faults.current
    if (sent >= (faults.cutStreamAfter ?? Infinity)) {
      delete faults.cutStreamAfter
      streams.cut(connection)
    }
    if (sent >= (faults.stallStreamAfter ?? Infinity)) {
      delete faults.stallStreamAfter
      streams.stall(connection)
    }
    sent++
    send(toMessage(id, begun.size > 0 ? afterBeginning(record, begun) : record))
  }

  const questions = createOpenRequests<AskedQuestions, QuestionAnswers>((request) =>
    send(toQuestion(id, request.id, request.content)),
  )

  const skills = sandboxes.skillsOf(sandboxId)
  const workspace = createWorkspace(sandboxes.workspaceOf(sandboxId), {
    skills,
    plugins: path.join(sandboxes.homeOf(sandboxId), 'plugins'),
  })
  const session = createAgentSession({
    agent,
    transcript: store.transcript,
    memory: store.memory,
    workspace,
    tools: createCloudTools(skills, context.searchUrl),
    // A function, so each call reads the skills and the stored system prompt afresh. A changed
    // prompt needs no new session.
    systemPrompt: () => instructionsWith(skills, store.settings().systemPrompt),
    receive: (prompt, signal) => receiveAttachments(prompt, workspace, signal),
    ask: (asked, signal) => questions.ask(asked, signal),
    listener: {
      onRecord: tell,
      // Inside this handler path is the file's own path and hides the node:path import.
      onFile: (path, event) => send(toArtifact(id, path, event)),
      onSign(sign, requestId) {
        // Remembered until the record of the call arrives, which then goes out as an update of the
        // call already shown.
        if (sign.type === 'call') begun.add(sign.toolCallId)
        // No record will claim this call, so its id must not linger in the set.
        if (sign.type === 'no call') begun.delete(sign.toolCallId)
        send(toSign(id, requestId, sign))
      },
    },
    // A save that rejects is caught and reported through the context, so it doesn't reach the
    // agent session as an error.
    afterTurn: (prompt) =>
      sandboxes
        .saveCheckpoint(sandboxId, titleOf(prompt))
        .catch((error: Error) => context.say(`No checkpoint of ${sandboxId}: ${error.message}`)),
  })

  return {
    id,
    sandboxId,
    attach: (connectionId: string) => void (connection = connectionId),

    /** The past first, marked as such, so that the answer to the load ends it. */
    replay(): void {
      // The past goes out through send and not through tell, so it neither counts towards the
      // stream faults nor uses up the calls in begun.
      const repeats = context.faults.current.repeatHistory ? 2 : 1
      for (const record of session.past())
        for (let count = 0; count < repeats; count++) send(toMessage(id, record, 'history'))
      // Questions still open are asked again, because a newly attached connection needs their ids
      // to answer them.
      questions.repeat()
    },

    /** Its result comes over the stream. */
    async prompt(requestId: string | number, prompt: PromptBlock[], model?: string): Promise<void> {
      const answer = { jsonrpc: '2.0', id: requestId } as const
      // Begins the count again, so the stream faults are measured within one prompt.
      sent = 0
      // Whoever asks again has given up on the turn before.
      session.cancel()
      try {
        // A prompt without a model passes undefined, which makes knownModel take the session's
        // stored one. An id that the agent doesn't have falls back to its first model.
        const stopReason = await session.prompt(prompt, knownModel(model))
        send({ ...answer, result: { stopReason } })
      } catch (error) {
        send({ ...answer, error: { code: -32000, message: (error as Error).message } })
      }
    },
    cancel: session.cancel,
    // An outcome other than submitted passes undefined in place of answers. The return value tells
    // the caller whether to go on looking in other sessions.
    answer: (questionId: string, outcome: QuestionOutcome) =>
      questions.answer(
        questionId,
        outcome.outcome === 'submitted' ? outcome.data.answers : undefined,
      ),
    configure: (changes: Partial<SessionSettings>) => store.configure(changes),
    opened: () => ({
      sessionId: id,
      isAnswering: session.isAnswering(),
      models: {
        currentModelId: knownModel(),
        _meta: { 'spindrel-ext': { availableModels: agent.models, currentModelId: knownModel() } },
      },
    }),
  }
}

export type LiveSession = ReturnType<typeof createLiveSession>
