// What is known of a task's files when the sandbox can't be asked. The chat page writes it, all areas read it.

const offlineTasks = new Set<string>()
const replayingTasks = new Set<string>()

function mark(tasks: Set<string>, taskId: string, isMember: boolean): void {
  if (!isMember) tasks.delete(taskId)
  else if (taskId) tasks.add(taskId)
}

/** The task shows what the cache holds, since its sandbox can't be reached. */
export const markOfflineCache = (taskId: string, isOffline: boolean): void =>
  mark(offlineTasks, taskId, isOffline)

export const isOfflineCacheTask = (taskId: string): boolean => offlineTasks.has(taskId)

export const markReplayInProgress = (taskId: string, isReplaying: boolean): void =>
  mark(replayingTasks, taskId, isReplaying)

const isReplayInProgress = (taskId: string): boolean => replayingTasks.has(taskId)

/** While this holds, no file counts as missing, whatever a listing says. */
export const isArtifactExistenceSuspended = (taskId: string): boolean =>
  isOfflineCacheTask(taskId) || isReplayInProgress(taskId)
