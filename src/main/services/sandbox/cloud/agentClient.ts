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
import { readEventStream } from './eventStream'

/** What a request to the agent is for; the caller sets its time limit and telemetry by it. */
export type RequestPurpose =
  'connect_sse' | 'initialize' | 'session/new' | 'session/load' | 'session/prompt' | 'message'

export type AgentFetch = (
  purpose: RequestPurpose,
  url: string,
  init: RequestInit,
) => Promise<Response>

export interface AgentSessionOptions {
  /** The agent's address; its path ends in `/acp`. */
  link: string
  token: string
  /** Loads this session; without it a new one is made. */
  sessionId?: string
  fetch: AgentFetch
  /** Every message of the agent, in order, before anything else hears of it. */
  onMessage(message: AgentMessage): void
  /** A request of the opening has been answered without an error. */
  onAnswered?(purpose: RequestPurpose): void
  /** The event stream has ended by itself. */
  onClosed(reason: 'sse_eof' | 'sse_error'): void
}

export interface PromptRequest {
  prompt: ContentBlock[]
  _meta?: Record<string, unknown>
  signal?: AbortSignal
  onChunk?(notification: SessionNotification): void
}

interface Pending {
  resolve(result: unknown): void
  reject(error: Error): void
}

const failure = (message: string, fields: object = {}) => Object.assign(new Error(message), fields)

const aborted = () => failure('The prompt was cancelled', { name: 'AbortError' })

function parse(text: string): AgentMessage | undefined {
  try {
    return JSON.parse(text) as AgentMessage
  } catch {
    return undefined
  }
}

/** What a reply holds; the agent refuses in its body, whatever the status says. */
async function readReply(response: Response, what: string): Promise<AgentMessage | undefined> {
  const { status } = response
  const text = await response.text()
  const message = parse(text)
  if (message?.error) throw failure(message.error.message, { code: message.error.code, status })
  if (!response.ok) throw failure(`${what}: HTTP ${status} ${text.slice(0, 200)}`, { status })
  return message
}

/** Opens a session with a cloud agent: its event stream first, then the session itself. */
export async function openAgentSession(options: AgentSessionOptions) {
  const { link, token, fetch: send, onMessage, onClosed } = options
  const pending = new Map<string, Pending>()
  const streamAbort = new AbortController()
  let connectionId = ''
  let isClosed = false
  let onChunk: PromptRequest['onChunk']

  const headers = () => ({
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(connectionId && { [CONNECTION_ID_HEADER]: connectionId }),
  })

  function settle(message: AgentMessage): void {
    const waiting = pending.get(String(message.id))
    if (!waiting || message.method) return
    pending.delete(String(message.id))
    const { error } = message
    if (error) waiting.reject(failure(error.message, { code: error.code }))
    else waiting.resolve(message.result)
  }

  function closed(reason: 'sse_eof' | 'sse_error'): void {
    if (isClosed) return
    isClosed = true
    for (const { reject } of pending.values()) reject(failure('ACP connection closed'))
    pending.clear()
    onClosed(reason)
  }

  function post(
    purpose: RequestPurpose,
    message: AgentMessage,
    signal?: AbortSignal,
  ): Promise<Response> {
    return send(purpose, link, {
      method: 'POST',
      signal,
      headers: {
        'Content-Type': 'application/json',
        Accept: 'application/json, text/event-stream',
        ...headers(),
      },
      body: JSON.stringify(message),
    })
  }

  /** A request whose answer stands in the reply itself. */
  async function request<T>(
    purpose: RequestPurpose,
    method: string,
    params: object,
  ): Promise<T | undefined> {
    const response = await post(purpose, { jsonrpc: '2.0', id: randomUUID(), method, params })
    const reply = await readReply(response, 'ACP connect failed')
    options.onAnswered?.(purpose)
    return reply?.result as T | undefined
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
    void readEventStream(response.body, (message) => {
      if (isClosed) return
      onMessage(message)
      if (message.method === AGENT_METHODS.update) onChunk?.(message.params as SessionNotification)
      settle(message)
    }).then(
      () => closed('sse_eof'),
      () => closed('sse_error'),
    )
  }

  function close(): void {
    isClosed = true
    streamAbort.abort()
    for (const { reject } of pending.values()) reject(aborted())
    pending.clear()
  }

  let opened: SessionOpened | undefined
  try {
    await openStream()
    await request('initialize', AGENT_METHODS.initialize, {
      protocolVersion: 1,
      clientCapabilities: { _meta: { 'spindrel-ext': { cwd: '/workspace' } } },
    })
    opened = options.sessionId
      ? await request('session/load', AGENT_METHODS.loadSession, { sessionId: options.sessionId })
      : await request('session/new', AGENT_METHODS.newSession, { cwd: '/workspace' })
    if (!opened) throw failure(`Failed to ${options.sessionId ? 'load' : 'create'} session`)
  } catch (error) {
    close()
    throw error
  }
  const id = opened.sessionId || options.sessionId || ''
  const notify = async (method: string, params: object) => {
    const response = await post('message', { jsonrpc: '2.0', method, params })
    await readReply(response, `${method} failed`)
  }

  return {
    id,
    models: opened.models,
    isClosed: () => isClosed,
    close,

    /** Resolves when the turn has ended, which the agent tells over the event stream. */
    async prompt({
      prompt,
      _meta,
      signal,
      onChunk: listener,
    }: PromptRequest): Promise<PromptResult> {
      if (isClosed) throw failure('ACP connection closed')
      if (signal?.aborted) throw aborted()
      const requestId = randomUUID()
      const ended = new Promise<unknown>((resolve, reject) => {
        pending.set(requestId, { resolve, reject })
        signal?.addEventListener('abort', () => reject(aborted()), { once: true })
      })
      // The answer can come before the reply to the request has been read.
      ended.catch(() => {})
      onChunk = listener
      try {
        const params = { sessionId: id, prompt, ...(_meta && { _meta }) }
        const message: AgentMessage = {
          jsonrpc: '2.0',
          id: requestId,
          method: AGENT_METHODS.prompt,
          params,
        }
        const response = await post('session/prompt', message, signal)
        await readReply(response, 'session/prompt failed')
        return (await ended) as PromptResult
      } finally {
        pending.delete(requestId)
        onChunk = undefined
      }
    },

    cancel: () => notify(AGENT_METHODS.cancel, { sessionId: id }),
    setModel: (modelId: string) => notify(AGENT_METHODS.setModel, { sessionId: id, modelId }),
    update: (patch: object) => notify(AGENT_METHODS.updateSession, { sessionId: id, ...patch }),

    /** The raw reply, whose failure texts the caller passes on. */
    answerQuestion: (requestId: string | number, outcome: QuestionOutcome) =>
      post('message', { jsonrpc: '2.0', id: requestId, result: { outcome } }),
  }
}

export type AgentSession = Awaited<ReturnType<typeof openAgentSession>>
