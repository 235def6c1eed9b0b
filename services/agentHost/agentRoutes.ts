import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { createAgent } from '../../agent'
import { AGENT_METHODS, CONNECTION_ID_HEADER } from '../../src/shared/session'
import type { AgentMessage, PromptParams, QuestionOutcome } from '../../src/shared/session'
import type { ServiceContext } from '../context'
import type { Sandboxes } from '../sandboxes/sandboxes'
import { createEventStreams } from './eventStreams'
import { createLiveSession } from './liveSession'
import type { LiveSession } from './liveSession'

/** The cloud agent: one address for each runtime, messages in by POST and out by an event stream. */
export function agentRoutes(context: ServiceContext, sandboxes: Sandboxes) {
  const { faults } = context
  const agent = createAgent()
  const streams = createEventStreams()
  const sessions = new Map<string, LiveSession>()
  /** System prompts of new conversations, until their session is opened. */
  const systemPrompts = new Map<string, string>()
  const app = new Hono()

  function open(sandboxId: string, sessionId: string): LiveSession {
    const known = sessions.get(sessionId)
    if (known) return known
    const session = createLiveSession({
      id: sessionId,
      sandboxId,
      agent,
      context,
      sandboxes,
      streams,
    })
    session.configure({ systemPrompt: systemPrompts.get(sessionId) })
    sessions.set(sessionId, session)
    return session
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
    const given = (message.params as { sessionId?: string } | undefined)?.sessionId
    const session = open(sandboxId, (isLoad && given) || `ses-${randomUUID().slice(0, 12)}`)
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
      const isKnown = [...sessions.values()].some((one) => one.answer(String(id), outcome))
      return isKnown ? c.json({}) : refusal(c, id, -32602, 'no such question')
    }
    if (method === AGENT_METHODS.initialize)
      return c.json({ jsonrpc: '2.0', id, result: { protocolVersion: 1, agentCapabilities: {} } })
    if (method === AGENT_METHODS.newSession || method === AGENT_METHODS.loadSession)
      return openSession(c, message, sandboxId, connection)

    const session = sessions.get(sessionId)
    if (!streams.isOpen(connection) || faults.take('promptConnectionLost'))
      return refusal(c, id, -32000, 'Connection not found', 404)
    if (faults.take('promptNotFound')) return refusal(c, id, -32603, 'session not bound', 404)
    if (!session) return refusal(c, id, -32603, 'session not bound', 404)
    switch (method) {
      case AGENT_METHODS.prompt:
        if (session.isRunning()) return refusal(c, id, -32000, 'a turn is running', 409)
        // The turn goes on after this answer; its result comes over the stream.
        void session.prompt(id!, params as PromptParams)
        return c.body(null, 202)
      case AGENT_METHODS.cancel:
        session.cancel()
        return c.body(null, 202)
      case AGENT_METHODS.setModel:
        session.setModel((params as { modelId: string }).modelId)
        return c.body(null, 202)
      case AGENT_METHODS.updateSession:
        session.configure(params as object)
        return c.body(null, 202)
      default:
        return refusal(c, id, -32601, `method not found: ${method}`)
    }
  })

  return {
    routes: app,
    prepareSession: (sessionId: string, systemPrompt: string) =>
      void systemPrompts.set(sessionId, systemPrompt),
  }
}

export type AgentHost = ReturnType<typeof agentRoutes>
