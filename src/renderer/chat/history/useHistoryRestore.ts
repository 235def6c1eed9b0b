import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, ref, watch } from 'vue'
import type { ChatHistoryCache } from '../../../shared/hostServices'
import { reportBusiness } from '../../reporting/bizTracker'
import { markOfflineCache, markReplayInProgress } from '../../tasks/offlineCacheState'
import { loadPersistedChatError } from '../../conversation/diagnostics/chatErrorSnapshot'
import { showLastFailure } from '../../conversation/diagnostics/showLastFailure'
import { diagChatReplay, digestTurns } from '../../conversation/diagnostics/chatReplayDiag'
import type { ChatReplayEvent } from '../../conversation/diagnostics/chatReplayDiag'
import { workspaces } from '../../conversation/sessions/workspaces'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import {
  decideCacheFirstRestore,
  decideRestoreFallback,
} from '../../conversation/workspace/cache/restoreDecision'
import { isSessionGone } from '../../../shared/errors/turn'
import { t } from '../../i18n'
import { shownTask } from '../../tasks/shownTask'
import { resolveTaskType } from '../../tasks/taskTypes'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'
import { describeErrorReason } from '../describeErrorReason'
import { limitOrganizeCursor } from '../organize/canvasMapping'
import { resumeOrganizing } from '../organize/run/organizeConversation'
import { adoptLostMessage } from '../sending/adoptLostMessage'
import { queuedMessages, returnMessagesOf } from '../sending/messageQueue'
import { whileOpening } from '../sending/sendingTasks'
import { findUnsent } from '../sending/unsentOfTask'
import { fillTurnExpertsFromTask, fillTurnSkillsFromTask } from './labelTurns'
import { openSession } from './openSession'

/**
 * `entering`: nobody knows yet what there is. `replaying`: the agent's session is being opened.
 * `offline`: it can't be reached, and the turns come from the cache. `lost`: so do these, and there is
 * no session any more. `failed`: there is nothing to show.
 */
export type RestoreState = 'entering' | 'replaying' | 'ready' | 'offline' | 'lost' | 'failed'

/** Brings a task's conversation back: from the cache at once, then from the agent. */
export function useHistoryRestore(taskId: string, workspace: ChatWorkspace) {
  const { turns, isInitialized, isPrompting } = workspace
  const reached = ref<RestoreState>('entering')
  const restoreError = ref('')
  const restoreNotice = ref('')
  let isLeft = false
  let generation = 0

  /** A message that got through has opened a session of its own. */
  const state = computed(() =>
    (reached.value === 'offline' || reached.value === 'lost') && isInitialized.value
      ? 'ready'
      : reached.value,
  )
  const isLive = () => isInitialized.value || isPrompting.value
  /** Also for what somebody has said before they left. */
  const isWanted = () =>
    !isLeft || (workspaces.get(taskId) === workspace && queuedMessages(taskId).length > 0)

  const note = (event: ChatReplayEvent, fields: object = {}) =>
    diagChatReplay(event, {
      taskId,
      gen: generation,
      turnCount: turns.length,
      turns: digestTurns(turns),
      ...fields,
    })
  const report = (result: string, fields: object = {}) =>
    reportBusiness({ name: 'chat_history_restore', task_id: taskId, result, ...fields })

  /** True when it had something to show. */
  function showCached(cached: ChatHistoryCache | null): boolean {
    const fallback = decideRestoreFallback(cached)
    if (fallback.mode === 'error') return false
    if (turns.length === 0 && !isLive()) workspace.hydrateFromCache(fallback.turns)
    return true
  }

  /** Why the last answer ended, for turns that don't come from the agent. */
  const showFailureOfCached = () => workspace.hydrateErrorEntry(loadPersistedChatError(taskId))

  /** The agent has answered, and would not know of it any more. */
  const hasAnswers = () => turns.some(({ blocks }) => blocks.some(({ type }) => type !== 'error'))

  /** The task has no session: its next message opens one, unless something would be lost by that. */
  function showWithoutSession(cached: ChatHistoryCache | null): RestoreState {
    const isCached = showCached(cached)
    const mode = isCached ? 'hydrate' : 'error'
    note('restore-no-coord', { mode, cachedTurnCount: isCached ? cached?.turns.length : 0 })
    report('no_coord', { has_coord: 'false', has_cache: String(isCached) })
    adoptLostMessage(taskId, turns)
    showFailureOfCached()
    if (!isCached || !hasAnswers()) return 'ready'
    report('local_only')
    return 'lost'
  }

  function noteDecision(cached: ChatHistoryCache | null): void {
    const workspaceInitialized = isInitialized.value
    const decision = decideCacheFirstRestore(cached, workspaceInitialized)
    const cachedTurns = 'turns' in decision ? decision.turns : []
    note('restore-cache-decision', {
      mode: decision.mode,
      cachedTurnCount: cachedTurns.length,
      cachedTurns: digestTurns(cachedTurns),
      workspaceInitialized,
    })
  }

  function reportRestored(): void {
    note('restore-success')
    report('ok', { has_coord: 'true' })
  }

  /** The conversation has gone on while the user was elsewhere, or has just begun. */
  function goOn(): RestoreState {
    if (isInitialized.value) {
      noteDecision(null)
      reportRestored()
    }
    return 'ready'
  }

  async function connect(): Promise<RestoreState> {
    const open = () => workspace.ensureSession({}, { replaceLocalHistory: true })
    const session = await openSession(open, isWanted)
    if (!isWanted()) return 'ready'
    fillTurnSkillsFromTask(taskId, turns)
    fillTurnExpertsFromTask(taskId, turns)
    limitOrganizeCursor(taskId, session.historyLost ? 0 : turns.length)
    if (session.historyLost) {
      restoreNotice.value = t('chat.page.historyLostNotice')
      report('lost')
    }
    adoptLostMessage(taskId, turns)
    showLastFailure(taskId, resolveTaskType(useTaskStore().getById(taskId)), workspace)
    reportRestored()
    void workspace.flushHistoryCache()
    void workspace.refreshAllTurnImageUrls()
    return 'ready'
  }

  function settleFailure(error: unknown): RestoreState {
    const msg = (error as Error)?.message || String(error)
    note('restore-fail', { error: msg })
    // Or what was said last, and could not be sent, would seem lost.
    showFailureOfCached()
    if (turns.length > 0) {
      report('fallback_cache', { error: msg })
      return 'offline'
    }
    restoreError.value = t('chat.toast.restoreFailedDetail', { msg: describeErrorReason(error) })
    report('fail', { error: msg })
    if (shownTask.value === taskId) showToast(t('chat.toast.restoreFailed'), 'error')
    return 'failed'
  }

  async function bringBack(): Promise<void> {
    const reach = (next: RestoreState) => void (isWanted() && (reached.value = next))
    restoreError.value = restoreNotice.value = ''
    generation++
    note('restore-enter', { phase: state.value, workspaceInitialized: isInitialized.value })
    if (isLive()) return reach(goOn())
    reach('entering')
    const taskType = resolveTaskType(useTaskStore().getById(taskId))
    const { sandbox } = window.api
    const [hasHistory, cached] = await Promise.all([
      sandbox.hasSessionCoord(taskId, taskType).catch(() => false),
      workspace.loadHistoryCache(),
    ])
    if (!isWanted()) return
    note('restore-coord', { hasHistory })
    if (isLive()) return reach(goOn())
    if (!hasHistory) return reach(showWithoutSession(cached))
    noteDecision(cached)
    if (showCached(cached)) report('cache_first')
    reach('replaying')
    reach(await connect().catch((error: unknown) => (isWanted() ? settleFailure(error) : 'failed')))
  }

  async function restoreHistory(): Promise<void> {
    await whileOpening(taskId, async () => {
      await bringBack()
      if (state.value === 'offline' || state.value === 'lost') returnMessagesOf(taskId)
    })
    if (isLeft) return
    await findUnsent(taskId, workspace)
    void resumeOrganizing(taskId, workspace)
  }

  watch(
    state,
    (now) => {
      markReplayInProgress(taskId, now === 'replaying')
      if (now === 'ready') markOfflineCache(taskId, false)
      if (now === 'offline' || now === 'lost') markOfflineCache(taskId, true)
    },
    { flush: 'sync' },
  )
  useEventListener(window, 'online', () => {
    if (state.value === 'offline' || state.value === 'failed') void restoreHistory()
  })
  onScopeDispose(() => {
    isLeft = true
    markReplayInProgress(taskId, false)
  })

  return {
    state,
    /** Why there is nothing to show. */
    restoreError,
    /** The agent has forgotten what was said before. */
    restoreNotice,
    restoreHistory,
    /** Quietly, as the turns are on the screen. False while the agent can't be reached. */
    async catchUp(): Promise<boolean> {
      try {
        await whileOpening(taskId, async () => void (await connect()))
        await findUnsent(taskId, workspace)
        return true
      } catch (error) {
        return isSessionGone((error as Error).message)
      }
    },
    /** For a task that has no past. */
    skipRestore: () => void (reached.value = 'ready'),
  }
}
