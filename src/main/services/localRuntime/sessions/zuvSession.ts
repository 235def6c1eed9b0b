import { randomUUID } from 'node:crypto'
import type {
  FollowItem,
  ModelSelection,
  ZuvCalls,
  ZuvContentBlock,
} from '../../../../shared/localRuntime'
import { codedError } from '../codedError'
import { deferred } from '../deferred'
import type { Deferred } from '../deferred'
import { within } from '../within'

/** How long a stopped turn may take to end by itself. */
const CANCEL_GRACE_MS = 5_000
/** The runtime's own way of working, as it comes. */
const QF_PRESET_ID = 'standard'

export type CallRpc = <Name extends keyof ZuvCalls>(
  method: Name,
  args: ZuvCalls[Name]['args'],
) => Promise<ZuvCalls[Name]['value']>

interface Turn {
  accepted: Promise<unknown>
  ended: Deferred
  isStopRefused?: boolean
}

/** What is asked of the runtime's sessions, and which of them are at work. */
export function createZuvSession(callRpc: CallRpc) {
  const turns = new Map<string, Turn>()
  /** Sessions that may still be at work on a turn that was given up; the next message waits behind it. */
  const overdue = new Set<string>()

  function end(sessionId: string, turn = turns.get(sessionId), error?: Error): void {
    if (!turn || turns.get(sessionId) !== turn) return
    turns.delete(sessionId)
    if (error) turn.ended.reject(error)
    else turn.ended.resolve()
  }

  /** Ends a turn of whose end nothing was heard. */
  function giveUp(sessionId: string, turn = turns.get(sessionId), error?: Error): void {
    if (turn && turns.get(sessionId) === turn) overdue.add(sessionId)
    end(sessionId, turn, error)
  }

  return {
    isPrompting: (sessionId?: string) =>
      sessionId === undefined ? turns.size > 0 : turns.has(sessionId),

    async create(cwd: string): Promise<string> {
      const request = { cwd, agentPreset: QF_PRESET_ID }
      const created = await callRpc('session/create', { request })
      const sessionId = typeof created === 'string' ? created : created?.sessionId
      if (!sessionId)
        throw codedError('SESSION_CREATE_FAILED', 'session/create 未返回有效 sessionId')
      return sessionId
    },

    selectModel: (sessionId: string, selection: ModelSelection) =>
      callRpc('session/selectModel', { request: { sessionId, ...selection } }),

    /** Resolves when the runtime has the message; the answered promise is that of the turn's end. */
    async prompt(sessionId: string, content: ZuvContentBlock[]): Promise<{ ended: Promise<void> }> {
      if (turns.has(sessionId)) throw codedError('SESSION_BUSY', `会话正在生成中：${sessionId}`)
      const request = { requestId: randomUUID(), sessionId, mode: 'queue', content } as const
      const turn: Turn = { accepted: callRpc('session/prompt', { request }), ended: deferred() }
      turns.set(sessionId, turn)
      try {
        await turn.accepted
      } catch (error) {
        end(sessionId, turn)
        throw error
      }
      return { ended: turn.ended.promise }
    },

    /** False for what a session tells of a turn that was given up. */
    isOfUse(sessionId: string, item: FollowItem): boolean {
      const begins = item.type === 'event' && item.event.type === 'user/message'
      if (begins || item.type === 'snapshot') overdue.delete(sessionId)
      return !overdue.has(sessionId)
    },
    noteTurnEnd: (sessionId: string) => void (overdue.has(sessionId) || end(sessionId)),
    /** Nothing more will be heard of it. */
    leave(sessionId: string): void {
      overdue.delete(sessionId)
      end(sessionId)
    },

    async interrupt(sessionId: string): Promise<void> {
      const turn = turns.get(sessionId)
      if (!turn) return
      // A cancellation that overtakes its prompt would stop nothing.
      await turn.accepted.catch(() => {})
      if (turns.get(sessionId) !== turn) return
      try {
        await callRpc('session/cancel', { request: { sessionId } })
      } catch (error) {
        // The runtime may not know the turn any more; the next message waits in its queue otherwise.
        if (turn.isStopRefused) return giveUp(sessionId, turn)
        turn.isStopRefused = true
        throw error
      }
      const late = () => new Error('The turn did not end')
      await within(turn.ended.promise, CANCEL_GRACE_MS, late).catch(() => {})
      giveUp(sessionId, turn)
    },

    /** Fails the turn at once, and has the runtime stop whatever it does. */
    giveUpTurn(sessionId: string, error: Error): void {
      void callRpc('session/cancel', { request: { sessionId } }).catch(() => {})
      giveUp(sessionId, undefined, error)
    },

    /** Nothing more will be heard of any turn. */
    failAll(error: Error): void {
      overdue.clear()
      for (const [sessionId, turn] of turns) end(sessionId, turn, error)
    },
  }
}
