import { randomUUID } from 'node:crypto'
import { createWorkspace } from '../../agent'
import type { Agent, PromptBlock, Question, Turn } from '../../agent'
import { AGENT_METHODS } from '../../src/shared/session'
import type { AgentMessage, PromptParams, QuestionOutcome } from '../../src/shared/session'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import type { EventStreams } from './eventStreams'
import { openSessionStore } from './sessionStore'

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
  store.create()
  const questions = new Map<string, (outcome: QuestionOutcome) => void>()
  let connection = ''
  let model = agent.models[0]?.id ?? ''
  let systemPrompt = ''
  let running: AbortController | undefined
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
    streams.send(connection, message)
  }

  function ask(asked: Question[], signal: AbortSignal) {
    const requestId = randomUUID()
    const params = { sessionId: id, toolCallId: `ask-${requestId}`, questions: asked }
    const answered = new Promise<Record<string, string> | undefined>((resolve, reject) => {
      questions.set(requestId, (outcome) =>
        resolve(outcome.outcome === 'submitted' ? outcome.data.answers : undefined),
      )
      signal.addEventListener('abort', () => reject(signal.reason), { once: true })
    })
    streams.send(connection, {
      jsonrpc: '2.0',
      id: requestId,
      method: AGENT_METHODS.question,
      params,
    })
    return answered.finally(() => questions.delete(requestId))
  }

  async function runTurn(params: PromptParams): Promise<string> {
    const requestId = randomUUID()
    const abort = new AbortController()
    running = abort
    sent = 0
    const after: Array<() => void> = []
    const history = store.conversation()
    const update = (fields: object, meta: object = {}) =>
      tell(AGENT_METHODS.update, withMeta({ sessionId: id, update: fields }, meta), requestId)
    update({ sessionUpdate: 'user_message_chunk', content: params.prompt })
    const own = params._meta?.['spindrel-ext'] as { model?: string } | undefined
    const turn: Turn = {
      prompt: params.prompt as PromptBlock[],
      history,
      systemPrompt,
      model: own?.model || model,
      workspace: createWorkspace(sandboxes.workspaceOf(sandboxId)),
      signal: abort.signal,
      emit: update,
      ask: (asked) => ask(asked, abort.signal),
      file(path, event) {
        const artifact = { uri: path, name: path.split('/').pop() ?? path }
        streams.send(connection, {
          jsonrpc: '2.0',
          method: AGENT_METHODS.artifact,
          params: { sessionId: id, artifact, event },
        })
      },
      fail: (message) =>
        update(
          { sessionUpdate: 'session_info_update', status: 'error', message },
          { status: 'error', message },
        ),
      afterEnd: (work) => void after.push(work),
    }
    let stopReason: string
    try {
      stopReason = await agent.run(turn)
    } catch (error) {
      stopReason = abort.signal.aborted ? 'cancelled' : 'error'
      if (stopReason === 'error') turn.fail((error as Error).message)
    }
    if (running === abort) running = undefined
    tell(AGENT_METHODS.endTurn, { sessionId: id, stopReason }, requestId)
    for (const work of after) setTimeout(work, 20)
    return stopReason
  }

  return {
    id,
    attach: (connectionId: string) => void (connection = connectionId),
    isRunning: () => running !== undefined,

    /** The past first, marked as such, so that the answer to the load ends it. */
    replay(): void {
      const repeats = context.faults.current.repeatHistory ? 2 : 1
      for (const message of store.messages)
        for (let count = 0; count < repeats; count++)
          streams.send(connection, {
            ...message,
            params: withMeta(message.params as object, { mode: 'history' }),
          })
    },

    async prompt(requestId: string | number, params: PromptParams): Promise<void> {
      const stopReason = await runTurn(params)
      streams.send(connection, { jsonrpc: '2.0', id: requestId, result: { stopReason } })
      sandboxes.saveCheckpoint(sandboxId, new Date().toISOString())
    },

    /** False when nobody waits for this answer. */
    answer(questionId: string, outcome: QuestionOutcome): boolean {
      const resolve = questions.get(questionId)
      resolve?.(outcome)
      return resolve !== undefined
    },
    cancel: () => running?.abort(),
    setModel: (next: string) => void (model = next),
    configure: (settings: { systemPrompt?: string }) =>
      void (systemPrompt = settings.systemPrompt ?? systemPrompt),
    opened: () => ({
      sessionId: id,
      models: {
        currentModelId: model,
        _meta: { 'spindrel-ext': { availableModels: agent.models, currentModelId: model } },
      },
    }),
  }
}

export type LiveSession = ReturnType<typeof createLiveSession>
