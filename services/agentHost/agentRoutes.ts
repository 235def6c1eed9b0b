/*
 * Serves an agent protocol over HTTP: a GET opens an event stream and names its connection in a
 * header, and each POST carries one message together with that connection id. A middleware on the
 * same address settles the runtime and its token before either handler runs. The POST handler
 * sorts messages by method into opening a session, answering a question or calling a live session.
 * What a session then has to tell goes out over the stream, not in the reply to the POST. A
 * session must be opened over a connection first, because opening is what ties the two together.
 */
import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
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
import { accept, answer, loseReply, refuse } from './agentCall'
import type { AgentCall } from './agentCall'
import { createEventStreams } from './eventStreams'
import type { LiveSession } from './liveSession'
import { createLiveSessions } from './liveSessions'
import { modelOf } from './promptParams'

/**
 * The runtime in the path decides both which sandbox a call reaches and which token it has to
 * show.
 */
const ADDRESS = '/agents/:runtime/acp'

const NOT_BOUND = { code: SESSION_NOT_BOUND_CODE, message: 'session not bound' }

/** What can be asked of a session beside a prompt. */
const CHANGES = new Map<string, (session: LiveSession, params: any) => void>([
  [AGENT_METHODS.cancel, (session) => session.cancel()],
  [AGENT_METHODS.setModel, (session, { modelId }) => session.configure({ model: modelId })],
  [
    AGENT_METHODS.updateSession,
    (session, { systemPrompt }) =>
      void (systemPrompt === undefined || session.configure({ systemPrompt })),
  ],
])

/**
 * Starts a turn and accepts the call without waiting for its end. The result follows on the stream
 * under the same id, sent by the session's own prompt method.
 */
function startPrompt(call: AgentCall, session: LiveSession) {
  const { id } = call.message
  const params = call.message.params as PromptParams
  const prompt = readPrompt(params.prompt)
  // Compared with undefined, because 0 is a valid id. Without an id, the result on the stream
  // could not be matched to its request.
  if (id === undefined || !prompt) return refuse(call, { code: -32602, message: 'invalid prompt' })
  // Not awaited, as a turn can outlast the request. A turn that fails is caught inside
  // session.prompt and told on the stream as an error.
  void session.prompt(id, prompt, modelOf(params))
  return accept(call)
}

/** The cloud agent: one address for each runtime, messages in by POST and out by an event stream. */
export function agentRoutes(context: ServiceContext, sandboxes: Sandboxes) {
  const { faults } = context
  const agent = createAgent(process.env, matchCapabilities)
  const streams = createEventStreams(faults)
  const sessions = createLiveSessions({ agent, context, sandboxes, streams })
  const app = new Hono<{ Bindings: HttpBindings }>()

  app.use(ADDRESS, async (c, next) => {
    const runtime = sandboxes.runtime(c.req.param('runtime'))
    // The runtime is looked up ahead of the token check, since the token to compare with belongs
    // to it. An unknown runtime therefore gives 404 and a wrong token 401.
    if (!runtime) return c.json({ error: { code: -32000, message: 'runtime not found' } }, 404)
    if (c.req.header('authorization') !== `Bearer ${runtime.token}`) return c.body(null, 401)
    return next()
  })

  app.get(ADDRESS, (c) => {
    const failing = faults.take('streamStatus')
    if (failing) return c.text('unavailable', failing.status as ContentfulStatusCode)
    const { id, body } = streams.open()
    // The caller has to send this id back in the same header with its POSTs; that is how they find
    // the stream.
    const headers = { 'content-type': 'text/event-stream', [CONNECTION_ID_HEADER]: id }
    return new Response(body, { headers })
  })

  // The message's id is the one that the question went out with, so it is enough to find the
  // session that waits, and no session id is read here.
  function takeAnswer(call: AgentCall) {
    const { sandboxId, message } = call
    const { outcome } = message.result as { outcome: QuestionOutcome }
    return sessions.answerQuestion(sandboxId, String(message.id), outcome)
      ? call.c.json({})
      : refuse(call, { code: -32602, message: 'no such question' })
  }

  // Serves both a new session and a load. The result goes out twice, over the stream and as the
  // reply to the POST.
  function openSession(call: AgentCall) {
    const { message, sandboxId, connection } = call
    const failing = faults.take('sessionError')
    if (failing) return refuse(call, { code: failing.code, message: failing.message })
    const isLoad = message.method === AGENT_METHODS.loadSession
    const { sessionId = '' } = (message.params ?? {}) as { sessionId?: string }
    // A load may bring back a session that is only on disk, while callSession finds just those in
    // memory. After a restart a client therefore has to load before it can prompt.
    const session = isLoad ? sessions.find(sandboxId, sessionId) : sessions.create(sandboxId)
    if (!session) return refuse(call, NOT_BOUND)
    // Has to come before the replay: a session sends to the connection it holds at that moment, so
    // the past would otherwise go to the former connection or nowhere.
    session.attach(connection)
    if (isLoad) session.replay()
    const result = session.opened()
    // The models stand in the stream too, where every listener finds them.
    streams.send(connection, { jsonrpc: '2.0', id: message.id, result })
    return answer(call, result)
  }

  function callSession(call: AgentCall) {
    const { method = '', params } = call.message
    const { sessionId = '' } = (params ?? {}) as { sessionId?: string }
    const session = sessions.findLive(call.sandboxId, sessionId)
    // The stream is checked ahead of the session, so where both are gone the caller hears of the
    // lost connection. The changes need an open stream too, not only prompts.
    if (!streams.isOpen(call.connection) || faults.take('promptConnectionLost'))
      return refuse(call, { code: -32000, message: 'Connection not found' }, 404)
    if (!session || faults.take('promptNotFound')) return refuse(call, NOT_BOUND, 404)
    if (method === AGENT_METHODS.prompt) {
      // The prompt is started before the fault is looked at, so a lost reply stands for a turn
      // that runs although its caller was not told so.
      const reply = startPrompt(call, session)
      const failing = faults.take('promptReply')
      return failing ? loseReply(call, failing.status) : reply
    }
    const change = CHANGES.get(method)
    if (!change) return refuse(call, { code: -32601, message: `method not found: ${method}` })
    change(session, params)
    return accept(call)
  }

  app.post(ADDRESS, async (c) => {
    const message = await c.req.json<AgentMessage>()
    // The assertion leans on the middleware, which has already turned away unknown runtimes on
    // this address.
    const { sandboxId } = sandboxes.runtime(c.req.param('runtime'))!
    const connection = c.req.header(CONNECTION_ID_HEADER) ?? ''
    const call: AgentCall = { c, message, sandboxId, connection }
    switch (message.method) {
      case undefined:
        // A message with an id but no method is a JSON-RPC response, here the user's answer to a
        // question.
        return message.id === undefined ? callSession(call) : takeAnswer(call)
      case AGENT_METHODS.initialize:
        return answer(call, { protocolVersion: 1, agentCapabilities: {} })
      case AGENT_METHODS.newSession:
      case AGENT_METHODS.loadSession:
        return openSession(call)
      default:
        return callSession(call)
    }
  })

  // A session from createSession has no connection yet. Its updates reach somebody only once the
  // id has been loaded over an event stream.
  return {
    routes: app,
    models: agent.models,
    /** Answers the id under which the session is loaded. */
    createSession: (sandboxId: string, systemPrompt?: string) =>
      sessions.create(sandboxId, systemPrompt).id,
  }
}

export type AgentHost = ReturnType<typeof agentRoutes>
