import { effectScope, watch } from 'vue'
import { normalizeArtifactPath } from '../../../../shared/artifactPaths'
import { isAnswerLost } from '../../../../shared/errors/turn'
import { wait } from '../../../../shared/wait'
import { reportBusiness } from '../../../reporting/bizTracker'
import { compareFiles } from '../../artifacts/compareFiles'
import { followFiles } from '../../artifacts/followFiles'
import { workspaceOf } from '../../artifacts/taskWorkspace'
import { createWorkspaceListing } from '../../artifacts/workspaceListing'
import type { ListedFile, WorkspaceListing } from '../../artifacts/workspaceListing'
import type { ChatTurn } from '../../chatTurn'
import { findBlock } from '../../store/blocks'
import type { WorkspaceContext } from '../types'
import { turnBeginnings } from './turnBeginnings'
import type { TurnBeginning } from './turnBeginnings'

const ARTIFACTS_LIMIT_MS = 8_000
/** A sandbox tells its time in whole seconds. */
const CLOCK_STEP_MS = 1_000

interface Span extends TurnBeginning {
  /** When the next turn began. */
  until: number
}

/** What is known of the time of each turn whose files are yet to be found. */
function spansOf(turns: ChatTurn[], beginnings: TurnBeginning[]): [ChatTurn, Span][] {
  const spans: [ChatTurn, Span][] = []
  let end = turns.length
  let until = Infinity
  for (const beginning of beginnings) {
    const isMeant = ({ userMessage }: ChatTurn) => userMessage.content === beginning.message
    const place = turns.slice(0, end).findLastIndex(isMeant)
    if (place < 0) continue
    spans.push([turns[place]!, { ...beginning, until }])
    end = place
    until = beginning.at
  }
  return spans
}

/** Keeps the turns' records of their files in step with the workspace. No message waits for that. */
export function createTurnFiles(
  { taskId, taskType, store, isPrompting, isInitialized }: WorkspaceContext,
  { saveTurns, sessionId }: { saveTurns(): Promise<void>; sessionId(): string },
) {
  const workspace = workspaceOf(taskId())
  const scope = effectScope(true)
  let looking: Promise<WorkspaceListing | null> | undefined
  /** Grows whenever the agent begins or ends. */
  let phase = 0
  let last: WorkspaceListing | undefined

  /** However the last turn ended, and also when it did so while this page was away. */
  const isAtRest = () => isInitialized.value && !isPrompting.value
  /** Its sandbox goes with a session in the cloud; the workspace of a task on this machine stays. */
  const place = () => (taskType() === 'local' ? undefined : sessionId())
  const clockStep = () => (taskType() === 'local' ? 0 : CLOCK_STEP_MS)
  /** Its agent doesn't hear that the connection has gone, and works on. */
  const isFollowed = (turn: ChatTurn) =>
    taskType() === 'local' || !findBlock(turn, 'error', isAnswerLost)
  const findSpans = () => spansOf(store.turns, turnBeginnings.of(taskId()))

  function compare(turn: ChatTurn, span: Span, after: WorkspaceListing): void {
    const isLocal = taskType() === 'local'
    const { clockAhead } = after
    turn.artifacts = compareFiles(turn, {
      before: span.files && createWorkspaceListing(span.files, isLocal),
      since: span.at + clockAhead,
      after,
      until: span.until + clockAhead + clockStep(),
      isShared: !isLocal,
    })
    turn.sessionId = place()
    // One that waits for its user goes on.
    turn.areFilesKnown = turn.status !== 'waiting_user' && isFollowed(turn)
    const count = turn.artifacts.length
    if (count > 0 && isFollowed(turn))
      reportBusiness({ name: 'artifact_generated', count, session_id: taskId() })
  }

  /** @param over turns that had ended when the listing began */
  async function update(
    listing: WorkspaceListing,
    over = [...store.turns],
    isNew = true,
  ): Promise<void> {
    // The last one may have gone on since.
    const isOver = (turn: ChatTurn) =>
      over.includes(turn) && (isNew || turn !== store.turns.at(-1)) && !turn.areFilesKnown
    const compared = findSpans().filter(([turn]) => isOver(turn))
    for (const [turn, span] of compared) compare(turn, span, listing)
    const isMoved =
      isNew && isAtRest() && followFiles(store.turns, listing, { before: last, sessionId: place() })
    last = listing
    if (isMoved || compared.length > 0) await saveTurns()
    for (const [turn, { at }] of compared) if (isFollowed(turn)) turnBeginnings.forget(taskId(), at)
  }

  async function look(): Promise<WorkspaceListing | null> {
    const own = phase
    const over = store.turns.slice(0, isAtRest() ? undefined : -1)
    await store.waitForWidgetWrites()
    const listing = await workspace.list()
    // Thousands of files take their time, and the page draws the listing first.
    await wait()
    if (!scope.active) return null
    if (listing) void update(listing, over, own === phase)
    else workspace.listSoon()
    return listing
  }

  function lookNow(): Promise<WorkspaceListing | null> {
    const own = look().finally(() => {
      if (looking === own) looking = undefined
    })
    return (looking = own)
  }

  scope.run(() => {
    watch(
      isAtRest,
      (isOver) => {
        phase++
        if (isOver) void lookNow()
      },
      { flush: 'sync' },
    )
    watch(workspace.listing, (listing) => {
      if (listing && isAtRest() && !looking) void update(listing)
    })
  })

  return {
    /** The agent is about to begin, or to go on. */
    async beginTurn(): Promise<void> {
      const turn = store.turns.at(-1)
      if (!turn) return
      // One that goes on after a question, and was not looked at meanwhile.
      if (turn.blocks.length > 0 && findSpans().some(([one]) => one === turn)) return
      const beginning = { at: Date.now(), message: turn.userMessage.content }
      turnBeginnings.keep(taskId(), beginning)
      const known = last
      const listing = await (looking ?? lookNow())
      if (!listing) return
      const since = beginning.at + listing.clockAhead - clockStep()
      // The agent may have written some of them before it was heard of.
      const earlierOf = (file: ListedFile) =>
        (file.mtime ?? 0) < since ? file : known?.byKey.get(normalizeArtifactPath(file.path))
      const files = listing.files.flatMap((file) => earlierOf(file) ?? [])
      turnBeginnings.addFiles(taskId(), beginning.at, files)
    },

    /** Resolves when the last turn's files are known, or after the limit. */
    waitForArtifactsReady: async (limitMs = ARTIFACTS_LIMIT_MS): Promise<void> =>
      void (await Promise.race([looking, wait(limitMs)])),

    close: () => scope.stop(),
  }
}

export type TurnFiles = ReturnType<typeof createTurnFiles>
