import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { createAgent, readPrompt } from '../../agent'
import { matchCapabilities } from '../../src/shared/matchCapabilities'
import {
  AGENT_METHODS,
  CONNECTION_ID_HEADER,
  SESSION_NOT_BOUND_CODE,
} from '../../src/shared/session'
import type { AgentMessage, PromptParams, QuestionOutcome } from '../../src/shared/session'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import { createEventStreams } from './eventStreams'
import { createLiveSession } from './liveSession'
import type { LiveSession } from './liveSession'
import { modelOf } from './promptParams'
import { isStoredSession } from './sessionStore'

/** The cloud agent: one address for each runtime, messages in by POST and out by an event stream. */
export function agentRoutes(context: ServiceContext, sandboxes: Sandboxes) {
  const { faults } = context
  const agent = createAgent(process.env, matchCapabilities)
  const streams = createEventStreams(faults)
  const sessions = new Map<string, LiveSession>()
  const app = new Hono()

  function open(sandboxId: string, id: string): LiveSession {
    const session = createLiveSession({ id, sandboxId, agent, context, sandboxes, streams })
    sessions.set(id, session)
    return session
  }

  function create(sandboxId: string, systemPrompt = ''): LiveSession {
    const session = open(sandboxId, `ses-${randomUUID().slice(0, 12)}`)
    session.configure({ systemPrompt })
    return session
  }

  /** Undefined for one of another sandbox, whose token the caller need not have. */
  function findLive(sandboxId: string, id: string): LiveSession | undefined {
    const known = sessions.get(id)
    return known?.sandboxId === sandboxId ? known : undefined
  }

  /** Also one from before a restart. */
  function find(sandboxId: string, id: string): LiveSession | undefined {
    const known = findLive(sandboxId, id)
    if (known) return known
    return isStoredSession(sandboxes.sessionsOf(sandboxId), id) ? open(sandboxId, id) : undefined
  }

  app.use('/agents/:runtime/acp', async (c, next) => {
    const runtime = sandboxes.runtime(c.req.param('runtime'))
    if (!runtime) return c.json({ error: { code: -32000, message: 'runtime not found' } }, 404)
    if (c.req.header('authorization') !== `Bearer ${runtime.token}`) return c.body(null, 401)
    return next()
  })

  app.get('/agents/:runtime/acp', (c) => {
    const failing = faults.take('streamStatus')
    if (failing) return c.text('unavailable', failing.status as ContentfulStatusCode)
    const { id, body } = streams.open()
    const headers = { 'content-type': 'text/event-stream', [CONNECTION_ID_HEADER]: id }
    return new Response(body, { headers })
  })

  const refusal = (
    c: Context,
    id: AgentMessage['id'],
    code: number,
    message: string,
    status = 200,
  ) => c.json({ jsonrpc: '2.0', id, error: { code, message } }, status as ContentfulStatusCode)

  function openSession(c: Context, message: AgentMessage, sandboxId: string, connection: string) {
    const failing = faults.take('sessionError')
    if (failing) return refusal(c, message.id, failing.code, failing.message)
    const isLoad = message.method === AGENT_METHODS.loadSession
    const { sessionId = '' } = (message.params ?? {}) as { sessionId?: string }
    const session = isLoad ? find(sandboxId, sessionId) : create(sandboxId)
    if (!session) return refusal(c, message.id, SESSION_NOT_BOUND_CODE, 'session not bound')
    session.attach(connection)
    if (isLoad) session.replay()
    const answer: AgentMessage = { jsonrpc: '2.0', id: message.id, result: session.opened() }
    // The models stand in the stream too, where every listener finds them.
    streams.send(connection, answer)
    return c.json(answer)
  }

  app.post('/agents/:runtime/acp', async (c) => {
    const { sandboxId } = sandboxes.runtime(c.req.param('runtime'))!
    const connection = c.req.header(CONNECTION_ID_HEADER) ?? ''
    const message = await c.req.json<AgentMessage>()
    const { id, method, params } = message
    const sessionId = (params as { sessionId?: string } | undefined)?.sessionId ?? ''

    if (!method && id !== undefined) {
      const { outcome } = message.result as { outcome: QuestionOutcome }
      const isKnown = [...sessions.values()].some(
        (one) => one.sandboxId === sandboxId && one.answer(String(id), outcome),
      )
      return isKnown ? c.json({}) : refusal(c, id, -32602, 'no such question')
    }
    if (method === AGENT_METHODS.initialize)
      return c.json({ jsonrpc: '2.0', id, result: { protocolVersion: 1, agentCapabilities: {} } })
    if (method === AGENT_METHODS.newSession || method === AGENT_METHODS.loadSession)
      return openSession(c, message, sandboxId, connection)

    const session = findLive(sandboxId, sessionId)
    if (!streams.isOpen(connection) || faults.take('promptConnectionLost'))
      return refusal(c, id, -32000, 'Connection not found', 404)
    if (!session || faults.take('promptNotFound'))
      return refusal(c, id, SESSION_NOT_BOUND_CODE, 'session not bound', 404)
    switch (method) {
      case AGENT_METHODS.prompt: {
        const prompt = readPrompt((params as PromptParams).prompt)
        if (id === undefined || !prompt) return refusal(c, id, -32602, 'invalid prompt')
        void session.prompt(id, prompt, modelOf(params as PromptParams))
        return c.body(null, 202)
      }
      case AGENT_METHODS.cancel:
        session.cancel()
        return c.body(null, 202)
      case AGENT_METHODS.setModel:
        session.configure({ model: (params as { modelId: string }).modelId })
        return c.body(null, 202)
      case AGENT_METHODS.updateSession: {
        const { systemPrompt } = params as { systemPrompt?: string }
        if (systemPrompt !== undefined) session.configure({ systemPrompt })
        return c.body(null, 202)
      }
      default:
        return refusal(c, id, -32601, `method not found: ${method}`)
    }
  })

  return {
    routes: app,
    models: agent.models,
    /** Answers the id under which the session is loaded. */
    createSession: (sandboxId: string, systemPrompt?: string) => create(sandboxId, systemPrompt).id,
  }
}

export type AgentHost = ReturnType<typeof agentRoutes>
