import type { ShellWindow } from '../../../../shell'

interface PageAccount {
  scopeId: string
  localTaskIds: string[]
}

/** Constant text: nothing from outside ever becomes part of what the page evaluates. */
const PAGE_ACCOUNT_QUERY = `(() => {
  const storage = window.UserStorage
  const tasks = storage.get('tasks_v2', [])
  return {
    scopeId: String(storage.currentScopeId()),
    localTaskIds: (Array.isArray(tasks) ? tasks : [])
      .filter((task) => task && task.taskType === 'local')
      .map((task) => String(task.id)),
  }
})()`

/** The account that the page is signed in to, and its local tasks. */
export const readPageAccount = (window: ShellWindow) =>
  window.page.evaluate<PageAccount>(PAGE_ACCOUNT_QUERY)
