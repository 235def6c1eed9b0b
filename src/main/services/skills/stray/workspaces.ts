import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { getShell } from '../../../../shell'
import { resolveSessionWorkspace } from '../../tasks/sessionWorkspace'

const MAX_WORKSPACES = 10
const MAX_AGE_MS = 3 * 24 * 3_600_000

interface StrayWorkspace {
  dir: string
  /** When it came into being. */
  since: number
}

async function inspect(dir: string): Promise<(StrayWorkspace & { modified: number })[]> {
  const stats = await stat(dir).catch(() => undefined)
  if (!stats?.isDirectory()) return []
  const { birthtimeMs, mtimeMs: modified } = stats
  return [{ dir, since: birthtimeMs > 0 ? birthtimeMs : modified, modified }]
}

function folderOfTask(userData: string, taskId: string): string[] {
  try {
    return [resolveSessionWorkspace(userData, taskId)]
  } catch {
    return []
  }
}

/** The workspace of one local task, or those of the latest. */
export async function resolveStrayWorkspaces(taskId = ''): Promise<StrayWorkspace[]> {
  const { userData } = getShell().paths
  const id = taskId.trim()
  if (id) return (await Promise.all(folderOfTask(userData, id).map(inspect))).flat()
  const root = path.join(userData, 'tasks')
  const names = (await readdir(root).catch(() => [])).filter((name) => !name.startsWith('.'))
  const found = (await Promise.all(names.map((name) => inspect(path.join(root, name))))).flat()
  return found
    .filter(({ modified }) => Date.now() - modified <= MAX_AGE_MS)
    .sort((a, b) => b.since - a.since)
    .slice(0, MAX_WORKSPACES)
}
