import {
  fileNameOf,
  isArtifactCandidatePath,
  normalizeArtifactPath,
  SANDBOX_WORKSPACE_DIR,
} from '../../../../shared/artifactPaths'
import type { TurnArtifact } from '../../chatTurn'

/** Normalised path to the time of the last change, where that is known. */
export type WorkspaceSnapshot = Map<string, number | undefined>

/** Milliseconds since the epoch, from a date or a number. */
export function parseMtime(time?: string | number): number | undefined {
  if (time === undefined || time === '') return undefined
  const parsed = typeof time === 'number' ? time : Date.parse(time)
  return [parsed, Number(time)].find(Number.isFinite)
}

export async function snapshotWorkspaceFiles(sessionKey: string): Promise<WorkspaceSnapshot> {
  const files = await window.api.sandbox.listSandboxFiles({
    dirPath: SANDBOX_WORKSPACE_DIR,
    sessionKey,
  })
  const entries = files.map(({ path, modifiedTime }): [string, number | undefined] => [
    normalizeArtifactPath(path),
    parseMtime(modifiedTime),
  ])
  return new Map(entries.filter(([path]) => path))
}

function operationOf(
  path: string,
  time: number | undefined,
  before: WorkspaceSnapshot,
): 'create' | 'modify' | undefined {
  if (!before.has(path)) return 'create'
  const earlier = before.get(path)
  return time !== undefined && earlier !== undefined && time > earlier ? 'modify' : undefined
}

/** What the user sent along is no work of the agent. */
const isWork = (path: string) => isArtifactCandidatePath(path) && !path.startsWith('attachments/')

/** What was made or written in between; a file without a time counts only when it is new. */
export function diffWorkspaceSnapshot(
  before: WorkspaceSnapshot,
  after: WorkspaceSnapshot,
): TurnArtifact[] {
  return [...after].flatMap(([path, time]) => {
    const operation = isWork(path) && operationOf(path, time, before)
    if (!operation) return []
    const name = fileNameOf(path)
    return [{ name, path, language: name.slice(name.lastIndexOf('.') + 1), operation }]
  })
}
