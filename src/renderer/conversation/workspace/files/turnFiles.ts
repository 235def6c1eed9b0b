import { effectScope, watch } from 'vue'
import { wait } from '../../../../shared/wait'
import { reportBusiness } from '../../../reporting/bizTracker'
import { compareFiles } from '../../artifacts/compareFiles'
import { followFiles } from '../../artifacts/followFiles'
import { workspaceOf } from '../../artifacts/taskWorkspace'
import type { WorkspaceListing } from '../../artifacts/workspaceListing'
import type { ChatTurn } from '../../chatTurn'
import type { WorkspaceContext } from '../types'
import { listingBefore } from './listingBefore'

const ARTIFACTS_LIMIT_MS = 8_000
/** A workspace that takes longer to list must not keep its user waiting. */
const LISTING_LIMIT_MS = 3_000

/** Keeps the turns' records of their files in step with the workspace. */
export function createTurnFiles(
  { taskId, taskType, store, isPrompting, isInitialized }: WorkspaceContext,
  /** At once: what is known of a turn's files can't be found out again once the next one has begun. */
  saveTurns: () => Promise<void>,
) {
  const workspace = workspaceOf(taskId())
  const scope = effectScope(true)
  let settling: Promise<void> | undefined
  let begun = 0
  let last: WorkspaceListing | undefined

  /** False when it is done already, or nothing is known of the workspace before the turn. */
  function compare(turn: ChatTurn, after: WorkspaceListing): boolean {
    if (turn.areFilesKnown) return false
    const isLocal = taskType() === 'local'
    const kept = listingBefore.read(taskId(), turn.userMessage.content, isLocal)
    if (!kept) return false
    turn.artifacts = compareFiles(turn, { ...kept, after, isShared: !isLocal })
    // One that waits for its user goes on.
    turn.areFilesKnown = turn.status !== 'waiting_user'
    const count = turn.artifacts.length
    if (count > 0) reportBusiness({ name: 'artifact_generated', count, session_id: taskId() })
    return true
  }

  /** @param turn the last one, unless its files are still to come */
  function update(listing: WorkspaceListing, turn?: ChatTurn): void {
    const isCompared = turn !== undefined && compare(turn, listing)
    if (followFiles(store.turns, listing, last) || isCompared) void saveTurns()
    last = listing
  }

  async function settle(): Promise<void> {
    const turn = store.turns.at(-1)
    const own = begun
    await store.waitForWidgetWrites()
    const after = await workspace.list()
    // Thousands of files take their time, and the page draws the listing first.
    await wait()
    // A turn that didn't wait for it may have written some of these files.
    if (!scope.active || own !== begun) return
    if (after) update(after, turn)
    else workspace.listSoon()
  }

  /** However the last turn ended, and also when it did so while this page was away. */
  const isAtRest = () => isInitialized.value && !isPrompting.value

  scope.run(() => {
    watch(
      isAtRest,
      (isOver) => {
        if (isOver) settling = settle().finally(() => (settling = undefined))
      },
      { flush: 'sync' },
    )
    watch(workspace.listing, (listing) => {
      if (!listing || !isAtRest() || settling) return
      const turn = store.turns.at(-1)
      // One that waits for its user was looked at when it began to.
      update(listing, turn?.status === 'waiting_user' ? undefined : turn)
    })
  })

  return {
    /** Resolves once it is known which files there are before the agent begins. */
    async beginTurn(): Promise<void> {
      await Promise.race([settling, wait(LISTING_LIMIT_MS)])
      begun++
      const before = await Promise.race([workspace.list(), wait(LISTING_LIMIT_MS)])
      const turn = store.turns.at(-1)
      if (turn && before) listingBefore.keep(taskId(), turn.userMessage.content, before)
      else listingBefore.forget(taskId())
    },

    /** Resolves when the last turn's files are known, or after the limit. */
    waitForArtifactsReady: async (limitMs = ARTIFACTS_LIMIT_MS): Promise<void> =>
      void (await Promise.race([settling, wait(limitMs)])),

    close: () => scope.stop(),
  }
}

export type TurnFiles = ReturnType<typeof createTurnFiles>
