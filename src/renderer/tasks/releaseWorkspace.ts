/** The host forgets the agent session of a task that nobody will open again. */
export const releaseWorkspace = (taskId: string) =>
  void window.api?.sandbox.removeSession(taskId).catch(() => {})
