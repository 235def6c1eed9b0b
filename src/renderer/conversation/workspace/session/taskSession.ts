import { isSessionGone } from '../../../../shared/errors/turn'
import type { InitSessionParams, InitSessionResult } from '../../../../shared/hostServices'
import { isHistory } from '../../../../shared/session'
import type { SessionNotification } from '../../../../shared/session'
import { useZuvRuntimeCapability } from '../../../tasks/useZuvRuntimeCapability'
import type { ChatTurn } from '../../chatTurn'
import { diagChatReplay, digestTurns } from '../../diagnostics/chatReplayDiag'
import { keepFoundFiles } from '../files/keepFoundFiles'
import { keepSent } from '../../store/userMessages/keepSent'
import type { ChatSessionMeta, EnsureSessionOptions, SessionInit, WorkspaceContext } from '../types'
import type { TurnRuns } from '../turns/turnRuns'
import type { FrameIntake } from './frameIntake'
import type { HistoryTail } from './historyTail'
import { keepCutOffs } from './keepCutOffs'
import { keepIds } from './keepIds'
import { createReplay } from './replay'
import { emptyMeta, toSessionMeta } from './sessionMeta'
import { sessionParams } from './sessionParams'
import { recordTaskType } from './taskPlace'

async function assertRuntime({ taskId, taskType }: WorkspaceContext): Promise<void> {
  if (taskType() !== 'local') return
  const { available, reason } = await useZuvRuntimeCapability().ensureCapability()
  // One that went to the cloud earlier goes on there.
  if (!available && !(await window.api.sandbox.hasSessionCoord(taskId(), 'local')))
    throw new Error(`本地任务不可用：${reason || '本地运行时未安装或版本不匹配'}`)
}

/** Opens the agent's session of a task, once for all who need it. */
export function createTaskSession(
  workspace: WorkspaceContext,
  { frames, tail, runs }: { frames: FrameIntake; tail: HistoryTail; runs: TurnRuns },
) {
  const { store, isInitialized, isInitializing, isPrompting, isPromptSent, standIns } = workspace
  const replay = createReplay(frames.replay)
  let known: ChatSessionMeta | undefined
  let opening: Promise<ChatSessionMeta> | undefined
  /** The agent had no session under this task's name when it was last asked. */
  let isForgotten = false
  /** Grows with every reset: what was opened before changes nothing any more. */
  let generation = 0

  const meta = () => known ?? emptyMeta(frames.sessionId())

  const note = (event: Parameters<typeof diagChatReplay>[0], fields: object = {}) =>
    diagChatReplay(event, {
      key: workspace.taskId(),
      turnCount: store.turns.length,
      turns: digestTurns(store.turns),
      ...fields,
    })

  /** An answer that is being written stays, and the past doesn't come between. */
  async function show(sessionId: string, replaceLocalHistory = false): Promise<void> {
    const held = frames.take(sessionId)
    const historyFrameCount = held.filter(isHistory).length
    const isAnswering = store.currentTurn.value && !store.currentTurn.value.isHistory
    const staleIds = replaceLocalHistory ? store.turns.map(({ id }) => id) : undefined
    const replaced: ChatTurn[] = []
    note('ensure-pending', {
      pendingCount: held.length,
      historyFrameCount,
      staleCacheIds: staleIds,
      storeBefore: digestTurns(store.turns),
    })
    if (!isAnswering && historyFrameCount > 0) standIns.value = [...store.turns]
    if (staleIds && !isAnswering && historyFrameCount > 0) {
      replaced.push(...store.turns)
      store.reset()
      note('ensure-pending-reset', { historyFrameCount })
      const count = staleIds.length
      const counts = { beforeTurnCount: count, removedCount: count, afterTurnCount: 0 }
      if (count > 0) note('history-stale-removed', { staleIds, ...counts })
    }
    const isWanted = (frame: SessionNotification) => !isAnswering || !isHistory(frame)
    await replay.run(held.filter(isWanted), () => {
      frames.release(sessionId).filter(isWanted).forEach(frames.replay)
      keepSent(replaced, store.turns)
      keepCutOffs(replaced, store.turns)
      keepIds(replaced, store.turns)
      keepFoundFiles(replaced, store.turns)
      standIns.value = undefined
    })
  }

  /** A session that stays gone when the user wants to go on is replaced, in the same sandbox. */
  async function initSession(params: InitSessionParams): Promise<InitSessionResult> {
    const { sandbox } = window.api
    try {
      return await sandbox.initSession(params)
    } catch (error) {
      if (!isSessionGone((error as Error).message)) throw error
      if (isForgotten) return { ...(await sandbox.rebuildSession(params)), historyLost: true }
      isForgotten = true
      throw error
    }
  }

  async function open(init: SessionInit, options: EnsureSessionOptions): Promise<ChatSessionMeta> {
    const own = generation
    const { replaceLocalHistory, skipHistoryReplay } = options
    isInitializing.value = true
    try {
      if (!window.api?.sandbox) throw new Error('沙箱服务不可用，请重启客户端')
      frames.listen()
      frames.hold()
      await assertRuntime(workspace)
      const result = await initSession({
        ...sessionParams(workspace, init),
        ...(skipHistoryReplay && { skipHistoryReplay }),
      })
      if (own !== generation) return meta()
      recordTaskType(workspace, result.taskType)
      known = toSessionMeta(result)
      isForgotten = workspace.isBehind.value = false
      // Before the frames that were held back, one of which may tell its end.
      if (!runs.hasSent()) isPrompting.value = isPromptSent.value = Boolean(result.isAnswering)
      await show(known.sessionId, replaceLocalHistory)
      if (own !== generation) return meta()
      isInitialized.value = true
      note('ensure-done', { acpSessionId: known.sessionId, sandboxId: known.sandboxId })
      tail.watch()
      return known
    } catch (error) {
      if (own === generation) frames.forget()
      throw error
    } finally {
      if (own === generation) isInitializing.value = false
    }
  }

  /** The next use opens a session anew. */
  function reset(): void {
    generation++
    opening = undefined
    isInitialized.value = isInitializing.value = false
    replay.giveUp()
    standIns.value = undefined
    frames.forget()
  }

  return {
    meta,
    /** For whoever goes on with the conversation now, and must find it whole. */
    finishReplay: replay.finish,
    ensureSession(
      init: SessionInit = {},
      options: EnsureSessionOptions = {},
    ): Promise<ChatSessionMeta> {
      if (isInitialized.value) return Promise.resolve(meta())
      note(opening ? 'ensure-dedupe-hit' : 'ensure-enter', options)
      if (opening) return opening
      const own = open(init, options).finally(() => {
        if (opening === own) opening = undefined
      })
      return (opening = own)
    },
    /** It turned out in the middle of a conversation. */
    noteForgotten(): void {
      isForgotten = true
      reset()
    },
    noteBehind(): void {
      reset()
      workspace.isBehind.value = true
    },
    /** After a rollback: the sandbox stays known until then. */
    resetForRestore: reset,
    /** The sandbox is given up as well. */
    resetForRebuild(): void {
      known = undefined
      reset()
    },
  }
}

export type TaskSession = ReturnType<typeof createTaskSession>
