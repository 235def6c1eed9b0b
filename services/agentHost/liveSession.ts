import { randomUUID } from 'node:crypto'
import { createWorkspace } from '../../agent'
import type { Agent, Turn } from '../../agent'
import { AGENT_METHODS } from '../../src/shared/session'
import type { AgentMessage, PromptParams } from '../../src/shared/session'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import type { EventStreams } from './eventStreams'
import { joinPieces } from './joinPieces'
import { createOpenQuestions } from './openQuestions'
import { blocksOf, modelOf, titleOf } from './promptParams'
import { openSessionStore } from './sessionStore'
import type { SessionSettings } from './sessionStore'

export interface LiveSessionOptions {
  id: string
  sandboxId: string
  agent: Agent
  context: ServiceContext
  sandboxes: Sandboxes
  streams: EventStreams
}

const withMeta = (params: object, meta: object) => {
  const own = (params as { _meta?: Record<string, object> })._meta
  return { ...params, _meta: { ...own, 'spindrel-ext': { ...own?.['spindrel-ext'], ...meta } } }
}

/** One session of the agent: runs its turns, remembers them and tells them to its connection. */
export function createLiveSession(options: LiveSessionOptions) {
  const { id, sandboxId, agent, context, sandboxes, streams } = options
  const store = openSessionStore(sandboxes.sessionsOf(sandboxId), id)
  const send = (message: AgentMessage) => streams.send(connection, message)
  const questions = createOpenQuestions(send)
  /** The program may ask for a model that this agent has not. */
  const currentModel = (wanted = store.settings().model) =>
    (agent.models.find((model) => model.id === wanted) ?? agent.models[0])?.id ?? ''
  let connection = ''
  let abort = new AbortController()
  let lastTurn: Promise<unknown> = Promise.resolve()
  let sent = 0

  /** Tells and remembers; every message carries its place in the session's history. */
  function tell(method: string, params: object, requestId: string): void {
    const offset = store.messages.length
    const message: AgentMessage = {
      jsonrpc: '2.0',
      method,
      params: withMeta(params, { offset, requestId }),
    }
    store.append(message)
    const { cutStreamAfter } = context.faults.current
    if (cutStreamAfter !== undefined && sent >= cutStreamAfter) {
      delete context.faults.current.cutStreamAfter
      streams.cut(connection)
    }
    sent++
    send(message)
  }

  async function runTurn(params: PromptParams, signal: AbortSignal): Promise<string> {
    const requestId = randomUUID()
    const after: Array<() => void> = []
    let hasEnd = true
    sent = 0
    const history = store.conversation()
    const prompt = blocksOf(params)
    const update = (fields: object, meta: object = {}) =>
      tell(AGENT_METHODS.update, withMeta({ sessionId: id, update: fields }, meta), requestId)
    update({ sessionUpdate: 'user_message_chunk', content: prompt })
    const turn: Turn = {
      prompt,
      history,
      systemPrompt: store.settings().systemPrompt,
      model: currentModel(modelOf(params)),
      workspace: createWorkspace(sandboxes.workspaceOf(sandboxId)),
      signal,
      emit: update,
      ask: (toolCallId, asked) =>
        questions.ask({ sessionId: id, toolCallId, questions: asked }, signal),
      file(path, event) {
        const artifact = { uri: path, name: path.split('/').pop() ?? path }
        const fields = { sessionId: id, artifact, event }
        send({ jsonrpc: '2.0', method: AGENT_METHODS.artifact, params: fields })
      },
      fail: (message) =>
        update(
          { sessionUpdate: 'session_info_update', status: 'error', message },
          { status: 'error', message },
        ),
      afterEnd: (work) => void after.push(work),
      forgetEnd: () => void (hasEnd = false),
    }
    let stopReason: string
    try {
      signal.throwIfAborted()
      stopReason = await agent.run(turn)
    } catch (error) {
      stopReason = signal.aborted ? 'cancelled' : 'error'
      if (stopReason === 'error') turn.fail((error as Error).message)
    }
    if (hasEnd) tell(AGENT_METHODS.endTurn, { sessionId: id, stopReason }, requestId)
    for (const work of after) setTimeout(work, 20)
    return stopReason
  }

  async function answerPrompt(id: string | number, params: PromptParams, signal: AbortSignal) {
    const answer = { jsonrpc: '2.0', id } as const
    try {
      const stopReason = await runTurn(params, signal)
      send({ ...answer, result: { stopReason } })
    } catch (error) {
      send({ ...answer, error: { code: -32000, message: (error as Error).message } })
    }
    await sandboxes
      .saveCheckpoint(sandboxId, titleOf(params))
      .catch((error: Error) => context.say(`No checkpoint of ${sandboxId}: ${error.message}`))
  }

  return {
    id,
    attach: (connectionId: string) => void (connection = connectionId),

    /** The past first, marked as such, so that the answer to the load ends it. */
    replay(): void {
      const repeats = context.faults.current.repeatHistory ? 2 : 1
      for (const message of joinPieces(store.messages))
        for (let count = 0; count < repeats; count++)
          send({ ...message, params: withMeta(message.params as object, { mode: 'history' }) })
      questions.repeat()
    },

    /** Its result comes over the stream. Whoever asks again has given up on the turn before. */
    prompt(requestId: string | number, params: PromptParams): void {
      abort.abort()
      const own = (abort = new AbortController())
      lastTurn = lastTurn.then(() => answerPrompt(requestId, params, own.signal))
    },
    cancel: () => abort.abort(),
    answer: questions.answer,
    configure: (changes: Partial<SessionSettings>) => store.configure(changes),
    opened: () => ({
      sessionId: id,
      models: {
        currentModelId: currentModel(),
        _meta: {
          'spindrel-ext': { availableModels: agent.models, currentModelId: currentModel() },
        },
      },
    }),
  }
}

export type LiveSession = ReturnType<typeof createLiveSession>
