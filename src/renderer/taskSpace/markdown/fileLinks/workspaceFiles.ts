const TASKS_FOLDER = 'Corvale/tasks/'

/** Task folders keep their place as long as the page lives. */
const _taskDirCache = new Map<string, string>()

const withSlashes = (path: string) => path.replaceAll('\\', '/')

const _isAbsolutePath = (path: string): boolean => /^(?:\/|[a-z]:[/\\])/i.test(path)

export const _isPlanFilePath = (path: string): boolean =>
  withSlashes(path).includes('/.spindrel/plans/')

/** The folder of the task on the screen, or null without one. */
export async function _warmUpWorkspaceDirCache(): Promise<string | null> {
  const chatId = window.AppState?.currentChatId
  if (!chatId) return null
  const known = _taskDirCache.get(chatId)
  if (known) return known
  const answer: unknown = await window.api.getTaskDir(chatId).catch(() => null)
  const folder = typeof answer === 'string' ? answer.replace(/[/\\]+$/, '') : ''
  if (folder) _taskDirCache.set(chatId, folder)
  return folder || null
}

/** Null for a path that leaves the workspace. */
export function _resolveRelativePathInWorkspace(path: string, workspaceDir: string): string | null {
  const root = withSlashes(workspaceDir).replace(/\/+$/, '').split('/')
  const segments = [...root]
  for (const segment of withSlashes(path).split('/')) {
    if (segment === '..') {
      if (segments.length <= root.length) return null
      segments.pop()
    } else if (segment && segment !== '.') segments.push(segment)
  }
  return segments.join('/')
}

const fileExists = async (path: string | null): Promise<boolean> =>
  Boolean(path) && window.api.checkFileExists(path!).catch(() => false)

/** A path into the tasks' folder that lost its beginning gets that of this machine. */
function reroot(path: string, workspaceDir: string): string | null {
  const [from, to] = [withSlashes(path), withSlashes(workspaceDir)]
  const [start, end] = [from.indexOf(TASKS_FOLDER), to.indexOf(TASKS_FOLDER)]
  return start < 0 || end < 0 ? null : to.slice(0, end) + from.slice(start)
}

/** The file that a link names, if there is one. */
export async function resolveExistingFilePathForLink(
  link: HTMLElement,
  workspaceDir: string | null,
): Promise<string | null> {
  const path = (link.dataset.originalFilePath || link.dataset.filePath || '').trim()
  if (!path) return null
  const candidates = _isAbsolutePath(path)
    ? [path]
    : workspaceDir
      ? [_resolveRelativePathInWorkspace(path, workspaceDir), reroot(path, workspaceDir)]
      : []
  for (const candidate of candidates) if (await fileExists(candidate)) return candidate
  return null
}
