import { effectScope, watch } from 'vue'
import { useChatSessions } from '../../conversation/sessions/useChatSessions'
import { workspaces } from '../../conversation/sessions/workspaces'
import { untilConnected } from '../../conversation/workspace/session/untilConnected'
import { shownTask } from '../../tasks/shownTask'
import { useTaskStore } from '../../tasks/useTaskStore'
import { useHistoryRestore } from './useHistoryRestore'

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

const catchUp = (taskId: string) =>
  withHistory(taskId, (history) =>
    untilConnected(async () => {
      // Somebody has gone on with the task, or it is no more.
      if (!workspaces.get(taskId)?.isBehind.value) return true
      return history.catchUp()
    }),
  )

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
