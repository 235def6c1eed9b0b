import { AGENT_METHODS, isHistory, SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import type {
  AgentMessage,
  ArtifactParams,
  AvailableModel,
  EndTurnParams,
  QuestionRequest,
  SessionNotification,
  SessionOpened,
} from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import type { ClientCore } from './clientCore'
import { endTurnUpdate } from './historyReplay'
import type { HistoryReplay } from './historyReplay'
import type { Questions } from './questions'

interface RouterOptions {
  core: ClientCore
  questions: Questions
  /** Present for a restored session. */
  replay?: HistoryReplay
  onModels(models: AvailableModel[], currentModelId: string): void
  onSessionNotBound(): void
}

function toEndTurn({ sessionId, stopReason, _meta }: EndTurnParams): SessionNotification {
  const meta = _meta ?? { 'spindrel-ext': { mode: 'history' } }
  return { sessionId, update: endTurnUpdate(stopReason), _meta: meta }
}

/** Gives each message of the agent to whom it concerns. */
export function createMessageRouter(options: RouterOptions) {
  const { core, questions, replay, onModels, onSessionNotBound } = options
  const pass = replay?.accept ?? core.deliver
  const passLive = replay?.acceptLive ?? core.deliver

  function passArtifact({ sessionId, artifact, event }: ArtifactParams): void {
    if (!sessionId) {
      const file = `${event} ${artifact?.uri}`
      hostLog.warn(`[sessionService] artifact 广播缺少 sessionId，无法判定归属，已丢弃 ${file}`)
      return
    }
    core.deliver({
      sessionId,
      update: { sessionUpdate: '_spindrel-ext/artifact', artifact, event },
      _meta: { 'spindrel-ext': { mode: 'realtime' } },
    })
  }

  /** A running prompt ends its turn itself, and so does one of a session that was not restored. */
  function passEndTurn(params: EndTurnParams): void {
    if (!replay) return
    const frame = toEndTurn(params)
    if (params._meta?.['spindrel-ext']?.mode === 'history') replay.accept(frame)
    else if (!core.isPrompting) replay.acceptLive(frame)
  }

  /** The page has ended a turn that it stopped, and may have begun the next. */
  function passUpdate(frame: SessionNotification): void {
    if (!core.isStopping || isHistory(frame)) pass(frame)
  }

  function readModels(result: unknown): void {
    const { models } = (result ?? {}) as SessionOpened
    const own = models?._meta?.['spindrel-ext']
    if (own?.availableModels?.length)
      onModels(own.availableModels, own.currentModelId ?? models?.currentModelId ?? '')
  }

  return (message: AgentMessage): void => {
    switch (message.method) {
      case AGENT_METHODS.update:
        return passUpdate(message.params as SessionNotification)
      case AGENT_METHODS.question:
        if (message.id !== undefined)
          // After the past, whose last turn is not over as long as its question waits.
          passLive(questions.capture(message.id, message.params as QuestionRequest))
        return
      case AGENT_METHODS.artifact:
        return passArtifact(message.params as ArtifactParams)
      case AGENT_METHODS.endTurn:
        return passEndTurn(message.params as EndTurnParams)
      case undefined:
        readModels(message.result)
        // After the answer has gone to whoever asked.
        if (message.error?.code === SESSION_NOT_BOUND_CODE) setImmediate(onSessionNotBound)
    }
  }
}
