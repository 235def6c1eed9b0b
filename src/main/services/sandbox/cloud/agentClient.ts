import { AGENT_METHODS } from '../../../../shared/session'
import type {
  ContentBlock,
  PromptResult,
  QuestionOutcome,
  SessionNotification,
  SessionOpened,
} from '../../../../shared/session'
import { aborted, createAgentConnection, failure, lost } from './agentConnection'
import type { AgentConnection, AgentConnectionOptions, RequestPurpose } from './agentConnection'

/** The place names the session to load; without one a new session is made. */
interface AgentSessionOptions extends AgentConnectionOptions {
  /** A request of the opening has been answered without an error. */
  onAnswered?(purpose: RequestPurpose): void
}

interface PromptRequest {
  prompt: ContentBlock[]
  _meta?: Record<string, unknown>
  signal?: AbortSignal
  onChunk?(notification: SessionNotification): void
}

/** How long an agent may say nothing while it opens a session. */
const OPENING_LIMIT_MS = 30_000

/** Fails once the agent has fallen silent. */
function watchSilence({ silentFor }: AgentConnection) {
  let watch: NodeJS.Timeout | undefined
  const silence = new Promise<never>((_, reject) => {
    watch = setInterval(() => {
      const text = `Initialize timed out after ${OPENING_LIMIT_MS}ms`
      if (silentFor() > OPENING_LIMIT_MS) reject(failure(text, { name: 'TimeoutError' }))
    }, 1_000)
  })
  return { silence, stop: () => clearInterval(watch) }
}

/** The event stream first, then the session itself. */
async function openOver(
  connection: AgentConnection,
  sessionId: string | undefined,
  onAnswered: AgentSessionOptions['onAnswered'],
): Promise<SessionOpened> {
  async function ask(purpose: RequestPurpose, method: string, params: object): Promise<unknown> {
    const { silence, stop } = watchSilence(connection)
    const { answer } = connection.request(purpose, method, params)
    const result = await Promise.race([answer, silence]).finally(stop)
    onAnswered?.(purpose)
    return result
  }
  await connection.openStream()
  await ask('initialize', AGENT_METHODS.initialize, {
    protocolVersion: 1,
    clientCapabilities: { _meta: { 'spindrel-ext': { cwd: '/workspace' } } },
  })
  const opened = sessionId
    ? await ask('session/load', AGENT_METHODS.loadSession, { sessionId })
    : await ask('session/new', AGENT_METHODS.newSession, { cwd: '/workspace' })
  if (!opened) throw failure(`Failed to ${sessionId ? 'load' : 'create'} session`)
  return opened as SessionOpened
}

/** Opens a session with a cloud agent. */
export async function openAgentSession(options: AgentSessionOptions) {
  const { place, onMessage, onAnswered } = options
  let onChunk: PromptRequest['onChunk']
  /** Settles when the agent has taken the last prompt. */
  let taken: Promise<unknown> = Promise.resolve()
  /** Settles when it has heard the last cancel. */
  let cancelled: Promise<unknown> = Promise.resolve()
  const connection = createAgentConnection({
    ...options,
    onMessage(message) {
      onMessage(message)
      if (message.method === AGENT_METHODS.update) onChunk?.(message.params as SessionNotification)
    },
  })
  const close = (isLost = false) => connection.close(isLost, cancelled)

  const opened = await openOver(connection, place.sessionId, onAnswered).catch((error: unknown) => {
    close()
    throw error
  })
  const id = opened.sessionId || place.sessionId
  const notify = (method: string, params: object = {}) =>
    connection.notify(method, { sessionId: id, ...params })

  return {
    id,
    models: opened.models,
    isAnswering: opened.isAnswering === true,
    isClosed: connection.isClosed,
    close,

    /** Answers once the turn has ended. */
    async prompt({ prompt, _meta, signal, onChunk: listener }: PromptRequest) {
      if (connection.isClosed()) throw lost()
      if (signal?.aborted) throw aborted()
      onChunk = listener
      try {
        const params = { sessionId: id, prompt, ...(_meta && { _meta }) }
        const asked = connection.request('session/prompt', AGENT_METHODS.prompt, params, signal)
        taken = asked.taken
        return (await asked.answer) as PromptResult
      } finally {
        if (onChunk === listener) onChunk = undefined
      }
    },

    /** A cancel that overtook its prompt would stop nothing. */
    cancel(): Promise<void> {
      const heard = taken.then(() => notify(AGENT_METHODS.cancel))
      cancelled = heard
      return heard
    },
    setModel: (modelId: string) => notify(AGENT_METHODS.setModel, { modelId }),
    update: (patch: object) => notify(AGENT_METHODS.updateSession, patch),
    answerQuestion: (requestId: string | number, outcome: QuestionOutcome) =>
      connection.answer(requestId, { outcome }),
  }
}

export type AgentSession = Awaited<ReturnType<typeof openAgentSession>>
