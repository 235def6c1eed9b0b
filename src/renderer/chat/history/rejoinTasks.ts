import { effectScope, watch } from 'vue'
import { useChatSessions } from '../../conversation/sessions/useChatSessions'
import { workspaces } from '../../conversation/sessions/workspaces'
import { shownTask } from '../../tasks/shownTask'
import { useTaskStore } from '../../tasks/useTaskStore'
import { useHistoryRestore } from './useHistoryRestore'

/** Until the connection is back; the network's own return is not waited out. */
const CATCH_UP_DELAYS_MS = [0, 2_000, 5_000, 10_000, 30_000, 60_000, 120_000, 300_000, 600_000]

async function withHistory<Result>(
  taskId: string,
  use: (history: ReturnType<typeof useHistoryRestore>) => Promise<Result>,
): Promise<Result> {
  const workspace = useChatSessions().workspaceFor(taskId)
  const scope = effectScope(true)
  const history = scope.run(() => useHistoryRestore(taskId, workspace))!
  return use(history).finally(() => scope.stop())
}

const rejoin = (taskId: string) => withHistory(taskId, ({ restoreHistory }) => restoreHistory())

function waitForNetwork(longestMs: number): Promise<void> {
  return new Promise((resolve) => {
    const go = () => {
      clearTimeout(timer)
      window.removeEventListener('online', go)
      resolve()
    }
    const timer = setTimeout(go, longestMs)
    window.addEventListener('online', go)
  })
}

const catchUp = (taskId: string) =>
  withHistory(taskId, async (history) => {
    for (const delay of CATCH_UP_DELAYS_MS) {
      await waitForNetwork(delay)
      // Somebody has gone on with the task, or it is no more.
      if (!workspaces.get(taskId)?.isBehind.value || (await history.catchUp())) return
    }
  })

const tasksBehind = () =>
  [...workspaces].flatMap(([taskId, { isBehind }]) => (isBehind.value ? taskId : []))

/**
 * Agents go on while the page is loaded anew or the connection is away: their tasks then show how far
 * they are, open or not.
 */
export function rejoinTasks(): void {
  const tasks = useTaskStore()
  const follow = (left: string[]) =>
    left.filter((taskId) => taskId !== shownTask.value).forEach((taskId) => void rejoin(taskId))
  watch(() => tasks.leftRunning, follow, { immediate: true })
  watch(tasksBehind, (now, before) =>
    now.filter((taskId) => !before.includes(taskId)).forEach((taskId) => void catchUp(taskId)),
  )
}
