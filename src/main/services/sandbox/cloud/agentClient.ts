import { randomUUID } from 'node:crypto'
import { AGENT_METHODS, CONNECTION_ID_HEADER } from '../../../../shared/session'
import type {
  AgentMessage,
  ContentBlock,
  PromptResult,
  QuestionOutcome,
  SessionNotification,
  SessionOpened,
} from '../../../../shared/session'
import type { SessionPlace } from '../sessionClient'
import { agentFailure } from './agentFailure'
import { readEventStream } from './eventStream'
import { createPendingAnswers } from './pendingAnswers'
import { createStreamLife } from './streamLife'

/** What a request to the agent is for; the caller sets its time limit and telemetry by it. */
export type RequestPurpose =
  'connect_sse' | 'initialize' | 'session/new' | 'session/load' | 'session/prompt' | 'message'

export type AgentFetch = (
  purpose: RequestPurpose,
  url: string,
  init: RequestInit,
) => Promise<Response>

interface AgentSessionOptions {
  /** Loads the session that it names, else makes a new one. */
  place: SessionPlace
  fetch: AgentFetch
  /** Every message of the agent, in order, before anything else hears of it. */
  onMessage(message: AgentMessage): void
  /** A request of the opening has been answered without an error. */
  onAnswered?(purpose: RequestPurpose): void
  /** The event stream has ended by itself. */
  onClosed(reason: 'sse_eof' | 'sse_error'): void
}

interface PromptRequest {
  prompt: ContentBlock[]
  _meta?: Record<string, unknown>
  signal?: AbortSignal
  onChunk?(notification: SessionNotification): void
}

/** How long an agent may say nothing while it opens a session. */
const OPENING_LIMIT_MS = 30_000

const failure = (message: string, fields: object = {}) => Object.assign(new Error(message), fields)

const lost = () => failure('ACP connection closed')
const aborted = () => failure('The prompt was cancelled', { name: 'AbortError' })

function parse(text: string): AgentMessage | undefined {
  try {
    return (JSON.parse(text) as AgentMessage | null) ?? undefined
  } catch {
    return undefined
  }
}

/** The agent refuses in the body of its reply, whatever the status says. */
async function readReply(response: Response, what: string): Promise<AgentMessage | undefined> {
  const { status } = response
  const text = await response.text()
  const message = parse(text)
  if (message?.error) throw agentFailure(message.error, { status })
  if (!response.ok) throw failure(`${what}: HTTP ${status} ${text.slice(0, 200)}`, { status })
  return message
}

/** Opens a session with a cloud agent: its event stream first, then the session itself. */
export async function openAgentSession(options: AgentSessionOptions) {
  const { fetch: send, onMessage, onClosed } = options
  const { link, token, sessionId } = options.place
  const answers = createPendingAnswers(agentFailure)
  const streamAbort = new AbortController()
  let connectionId = ''
  let isClosed = false
  let lastHeard = Date.now()
  /** Settles when the agent has taken the last request. */
  let taken: Promise<unknown> = Promise.resolve()
  /** Settles when it has heard the last cancel. */
  let cancelled: Promise<unknown> = Promise.resolve()
  let onChunk: PromptRequest['onChunk']

  const headers = () => ({
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(connectionId && { [CONNECTION_ID_HEADER]: connectionId }),
  })

  function hear(message: AgentMessage): void {
    if (isClosed || answers.isRepeated(message)) return
    lastHeard = Date.now()
    onMessage(message)
    if (message.method === AGENT_METHODS.update) onChunk?.(message.params as SessionNotification)
    answers.settle(message)
  }

  function closed(reason: 'sse_eof' | 'sse_error'): void {
    if (isClosed) return
    isClosed = true
    answers.rejectAll(lost())
    onClosed(reason)
  }

  const post = (purpose: RequestPurpose, message: AgentMessage) =>
    send(purpose, link, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        Accept: 'application/json, text/event-stream',
        ...headers(),
      },
      body: JSON.stringify(message),
    })

  /** The answer stands in the reply itself, or comes over the event stream. */
  function request(
    purpose: RequestPurpose,
    method: string,
    params: object,
    signal?: AbortSignal,
  ): Promise<unknown> {
    const id = randomUUID()
    const answer = answers.expect(id)
    signal?.addEventListener('abort', () => answers.reject(id, aborted()), { once: true })
    const what = purpose === 'session/prompt' ? 'session/prompt failed' : 'ACP connect failed'
    taken = post(purpose, { jsonrpc: '2.0', id, method, params })
      .then((response) => readReply(response, what))
      .then((reply) => void (reply && 'result' in reply && hear({ ...reply, id })))
      .catch((error: Error) => answers.reject(id, error))
    return answer
  }

  /** A request of the opening, which fails when the agent falls silent. */
  async function open<T>(purpose: RequestPurpose, method: string, params: object) {
    let watch: NodeJS.Timeout | undefined
    const silence = new Promise<never>((_, reject) => {
      watch = setInterval(() => {
        const text = `Initialize timed out after ${OPENING_LIMIT_MS}ms`
        if (Date.now() - lastHeard > OPENING_LIMIT_MS)
          reject(failure(text, { name: 'TimeoutError' }))
      }, 1_000)
    })
    const answer = request(purpose, method, params)
    const result = await Promise.race([answer, silence]).finally(() => clearInterval(watch))
    options.onAnswered?.(purpose)
    return result as T | undefined
  }

  async function openStream(): Promise<void> {
    const response = await send('connect_sse', link, {
      headers: { Accept: 'text/event-stream', ...headers() },
      signal: streamAbort.signal,
    })
    if (!response.ok || !response.body) {
      await response.body?.cancel()
      throw failure(`ACP connect failed: Failed to connect (HTTP ${response.status})`, {
        status: response.status,
      })
    }
    connectionId = response.headers.get(CONNECTION_ID_HEADER) ?? ''
    const life = createStreamLife(() => streamAbort.abort())
    void readEventStream(response.body, hear, life)
      .then(
        () => closed('sse_eof'),
        () => closed('sse_error'),
      )
      .finally(life.stop)
  }

  /** Nothing is heard from here on, and what still waits for an answer ends. */
  function close(isLost = false): void {
    isClosed = true
    // The agent takes no cancel from a connection that has gone, and would work on unseen.
    const leave = () => streamAbort.abort()
    cancelled.then(leave, leave)
    answers.rejectAll(isLost ? lost() : aborted())
  }

  let opened: SessionOpened | undefined
  try {
    await openStream()
    await open('initialize', AGENT_METHODS.initialize, {
      protocolVersion: 1,
      clientCapabilities: { _meta: { 'spindrel-ext': { cwd: '/workspace' } } },
    })
    opened = sessionId
      ? await open('session/load', AGENT_METHODS.loadSession, { sessionId })
      : await open('session/new', AGENT_METHODS.newSession, { cwd: '/workspace' })
    if (!opened) throw failure(`Failed to ${sessionId ? 'load' : 'create'} session`)
  } catch (error) {
    close()
    throw error
  }
  const id = opened.sessionId || sessionId
  const notify = async (method: string, params: object) => {
    const response = await post('message', { jsonrpc: '2.0', method, params })
    await readReply(response, `${method} failed`)
  }

  return {
    id,
    models: opened.models,
    isAnswering: opened.isAnswering === true,
    isClosed: () => isClosed,
    close,

    /** Answers once the turn has ended. */
    async prompt({ prompt, _meta, signal, onChunk: listener }: PromptRequest) {
      if (isClosed) throw lost()
      if (signal?.aborted) throw aborted()
      onChunk = listener
      try {
        const params = { sessionId: id, prompt, ...(_meta && { _meta }) }
        const answer = await request('session/prompt', AGENT_METHODS.prompt, params, signal)
        return answer as PromptResult
      } finally {
        if (onChunk === listener) onChunk = undefined
      }
    },

    /** A cancel that overtook its prompt would stop nothing. */
    cancel(): Promise<void> {
      const heard = taken.then(() => notify(AGENT_METHODS.cancel, { sessionId: id }))
      cancelled = heard
      return heard
    },
    setModel: (modelId: string) => notify(AGENT_METHODS.setModel, { sessionId: id, modelId }),
    update: (patch: object) => notify(AGENT_METHODS.updateSession, { sessionId: id, ...patch }),

    /** The raw reply, whose failure texts the caller passes on. */
    answerQuestion: (requestId: string | number, outcome: QuestionOutcome) =>
      post('message', { jsonrpc: '2.0', id: requestId, result: { outcome } }),
  }
}

export type AgentSession = Awaited<ReturnType<typeof openAgentSession>>
