import { isHistory } from '../../../../shared/session'
import type { SessionNotification } from '../../../../shared/session'
import { WORKING_KINDS } from './promptingFlags'

/** Page-wide: every conversation hears the frames of all. */
const warnedStaleSessionIds = new Set<string>()

function warnOnce({ sessionId: frameSessionId }: SessionNotification, ownSessionId: string): void {
  if (!frameSessionId || warnedStaleSessionIds.has(frameSessionId)) return
  warnedStaleSessionIds.add(frameSessionId)
  const ids = { frameSessionId, ownSessionId }
  console.warn('[useChatWorkspace] 丢弃旧会话残留通知:', ids)
}

/** While the session has no id, only what names none can be its own. */
const belongsTo = (ownSessionId: string, { sessionId }: SessionNotification) =>
  !sessionId || sessionId === ownSessionId

/** What an agent said last over the connection before is in the past that the new one begins with. */
function withoutRepeats(frames: SessionNotification[]): SessionNotification[] {
  const start = frames.findIndex(isHistory)
  const isWork = ({ update }: SessionNotification) => WORKING_KINDS.has(update?.sessionUpdate)
  return frames.filter((frame, place) => place >= start || !isWork(frame))
}

/** Picks one agent session out of what the host tells of all of them. */
export function createFrameIntake(
  dispatch: (frame: SessionNotification) => void,
  { belongs = belongsTo, warn = warnOnce } = {},
) {
  let ownSessionId = ''
  /** Frames that wait until it is known whose they are. */
  let held: SessionNotification[] | undefined

  const isOwn = (frame: SessionNotification) => belongs(ownSessionId, frame)

  function receive(frame: SessionNotification): void {
    if (held) held.push(frame)
    else if (isOwn(frame)) deliver(frame)
    else if (ownSessionId) warn(frame, ownSessionId)
  }

  /** One frame that can't be read must not keep the others from being shown. */
  function deliver(frame: SessionNotification, whenFailed = 'processNotification error'): void {
    try {
      dispatch(frame)
    } catch (error) {
      console.error(`[useChatWorkspace] ${whenFailed}:`, error)
    }
  }

  return {
    /** One that was held back. */
    replay: (frame: SessionNotification) => deliver(frame, '回放缓存通知失败'),
    sessionId: () => ownSessionId,
    listen: () => window.api?.events?.on('sandbox:notification', receive),
    unlisten: () => window.api?.events?.off('sandbox:notification', receive),
    hold: () => void (held = []),
    /** Answers the frames of this session, and goes on holding back. */
    take(sessionId: string): SessionNotification[] {
      const frames = held ?? []
      ownSessionId = sessionId
      held = []
      return withoutRepeats(frames.filter(isOwn))
    },
    /** Ends the holding back; answers the frames of this session. */
    release(sessionId: string): SessionNotification[] {
      const frames = held ?? []
      ownSessionId = sessionId
      held = undefined
      return withoutRepeats(frames.filter(isOwn))
    },
    forget(): void {
      ownSessionId = ''
      held = undefined
    },
  }
}

export type FrameIntake = ReturnType<typeof createFrameIntake>
