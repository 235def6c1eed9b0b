import { randomUUID } from 'node:crypto'
import { NETWORK_ERROR_MESSAGE } from '../../../../shared/errors'
import { CONNECTION_ID_HEADER } from '../../../../shared/session'
import type { AgentMessage } from '../../../../shared/session'
import { isWebPage } from '../../http/isWebPage'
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

export interface AgentConnectionOptions {
  place: SessionPlace
  fetch: AgentFetch
  /** Every message of the agent, in order, before anything else hears of it. */
  onMessage(message: AgentMessage): void
  /** The event stream has ended by itself. */
  onClosed(reason: 'sse_eof' | 'sse_error'): void
}

export const failure = (message: string, fields: object = {}) =>
  Object.assign(new Error(message), fields)
export const lost = () => failure('ACP connection closed')
export const aborted = () => failure('The prompt was cancelled', { name: 'AbortError' })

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
  if (isWebPage(text)) throw failure(NETWORK_ERROR_MESSAGE)
  return message
}

/** Messages to an agent go by POST; what it says comes over one event stream. */
export function createAgentConnection(options: AgentConnectionOptions) {
  const { fetch: send, onMessage, onClosed } = options
  const { link, token } = options.place
  const answers = createPendingAnswers(agentFailure)
  const streamAbort = new AbortController()
  let connectionId = ''
  let isClosed = false
  let lastHeard = performance.now()

  const headers = () => ({
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(connectionId && { [CONNECTION_ID_HEADER]: connectionId }),
  })

  function hear(message: AgentMessage): void {
    if (isClosed || answers.isRepeated(message)) return
    lastHeard = performance.now()
    onMessage(message)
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

  return {
    isClosed: () => isClosed,
    silentFor: () => performance.now() - lastHeard,

    async openStream(): Promise<void> {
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
    },

    /** `taken` settles when the agent has the request; its answer may be long in coming. */
    request(purpose: RequestPurpose, method: string, params: object, signal?: AbortSignal) {
      const id = randomUUID()
      const answer = answers.expect(id)
      signal?.addEventListener('abort', () => answers.reject(id, aborted()), { once: true })
      const what = purpose === 'session/prompt' ? 'session/prompt failed' : 'ACP connect failed'
      const taken = post(purpose, { jsonrpc: '2.0', id, method, params })
        .then((response) => readReply(response, what))
        // The answer stands in the reply itself, or comes over the event stream.
        .then((reply) => void (reply && 'result' in reply && hear({ ...reply, id })))
        .catch((error: Error) => answers.reject(id, error))
      return { answer, taken }
    },

    /** For what has no answer. */
    async notify(method: string, params: object): Promise<void> {
      const response = await post('message', { jsonrpc: '2.0', method, params })
      await readReply(response, `${method} failed`)
    },

    /** The raw reply, whose failure texts the caller passes on. */
    answer: (id: string | number, result: unknown) =>
      post('message', { jsonrpc: '2.0', id, result }),

    /** Nothing is heard from here on, and what still waits for an answer ends. */
    close(isLost: boolean, lastRequest: Promise<unknown>): void {
      isClosed = true
      // The agent takes nothing from a connection that has gone, and would work on unseen.
      const leave = () => streamAbort.abort()
      lastRequest.then(leave, leave)
      answers.rejectAll(isLost ? lost() : aborted())
    },
  }
}

export type AgentConnection = ReturnType<typeof createAgentConnection>
