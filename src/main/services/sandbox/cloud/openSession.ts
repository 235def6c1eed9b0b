/*
 * Opens an agent session and joins its parts: requests leave through a timed fetch, and messages
 * come in through a router, which for a restored session hands the past to a replay. The epoch
 * taken at the start decides whether the attempt still counts; once the core's epoch differs,
 * messages, deliveries and the news of a closed stream are dropped. A restore resolves only after
 * the wait for a quiet past has ended.
 */
import type { AvailableModel } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import type { ConnectInfo } from '../sessionClient'
import { openAgentSession } from './agentClient'
import type { AgentSession } from './agentClient'
import type { AgentFetch } from './agentConnection'
import type { ClientCore } from './clientCore'
import type { ConnectPath } from './connectErrors'
import { sandboxOf } from './connectReports'
import type { ConnectReports } from './connectReports'
import { createHistoryReplay } from './historyReplay'
import type { HistoryReplay } from './historyReplay'
import { createMessageRouter } from './messageRouter'
import type { Questions } from './questions'
import { superseded } from './superseded'
import { timedRequest } from './timedRequest'

export interface SessionListener {
  onModels(models: AvailableModel[], currentModelId: string): void
  onSessionNotBound(): void
  /** Its stream ended. Undefined for a session that is still being opened. */
  onClosed(reason: string, session?: AgentSession): void
}

interface Opening {
  /** Of the client when the attempt began. */
  epoch: number
  info: ConnectInfo
  path: ConnectPath
  skipHistoryReplay: boolean
  reports: ConnectReports
}

/** Opens a session of the agent, with its past. Nothing of it is heard any more once it is overtaken. */
export async function openSession(
  core: ClientCore,
  questions: Questions,
  listener: SessionListener,
  { epoch, info, path, skipHistoryReplay, reports }: Opening,
): Promise<{ session: AgentSession; replay?: HistoryReplay }> {
  const isOvertaken = () => core.epoch !== epoch
  let isStreamClosed = false
  // Undefined until openAgentSession resolves; send and onClosed read it to tell an attempt from
  // an open session.
  let opened: AgentSession | undefined

  const replay =
    path === 'restore'
      ? createHistoryReplay({
          skip: skipHistoryReplay,
          isPrompting: () => core.isPrompting,
          isStreamClosed: () => isStreamClosed || isOvertaken(),
          deliver: (frame) => void (isOvertaken() || core.deliver(frame)),
        })
      : undefined
  // The router picks its replay functions when it is made, so the replay has to exist first.
  const route = createMessageRouter({
    core,
    questions,
    replay,
    onModels: listener.onModels,
    onSessionNotBound: () => void (isOvertaken() || listener.onSessionNotBound()),
  })
  // Being overtaken stops requests only while the session is being opened; one that is open can
  // still send.
  const send: AgentFetch = async (purpose, url, init) => {
    // The agent talks to whoever has asked for the session last.
    if (!opened && isOvertaken()) throw superseded()
    reports.requested(purpose)
    return timedRequest(url, init, {
      purpose,
      sandboxId: sandboxOf(info),
      onHttpError: (failure) => void (core.lastHttpError = failure),
    })
  }

  const session = (opened = await openAgentSession({
    place: info,
    fetch: send,
    onAnswered: reports.answered,
    onMessage: (message) => void (isOvertaken() || route(message)),
    onClosed(reason) {
      // Set even for an overtaken attempt, because waitForQuiet ends its polling by it.
      isStreamClosed = true
      if (isOvertaken()) return
      const where = `sessionId=${info.sessionId}, sandboxId=${info.sandboxId}`
      hostLog.warn(`[sessionService] SSE stream closed: reason=${reason}, ${where}`)
      listener.onClosed(reason, opened)
    },
  }))
  if (replay && !(await replay.waitForQuiet())) reports.historyTooLong(replay.captured())
  // Asked again because the wait may have taken seconds. An overtaken attempt still returns its
  // session, with the replay left shut. When the agent is still answering, the last turn gets no
  // made end.
  if (!isOvertaken()) replay?.open(session.id, session.isAnswering)
  return { session, replay }
}
